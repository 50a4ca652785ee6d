/** The first object in a model's answer, whatever fences and prose stand around it. Fails as `JSON.parse` does. */
export function parseModelJson(answer: string): unknown {
  const text = answer.trim().replace(/^```(?:json)?\s*|\s*```$/gi, '');
  const rest = text.slice(Math.max(0, text.indexOf('{')));
  let depth = 0;
  for (const { 0: piece, index } of rest.matchAll(/"(?:\\.|[^"\\])*"|[{}]/gs)) {
    if (piece === '{') depth++;
    else if (piece === '}' && --depth === 0) return JSON.parse(rest.slice(0, index + 1));
  }
  return JSON.parse(rest);
}
