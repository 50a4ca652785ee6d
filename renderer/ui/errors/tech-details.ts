const heading = /^\s*(?:#{1,6}\s+)?(?:\*\*)?\s*【技术细节】\s*(?:\*\*)?\s*[:：]?\s*(?:\*\*)?(.*)$/;

/** Parts a message for people from the technical details that may follow under their own heading. */
export function splitTechDetails(text: string): { body: string; tech: string | null } {
  const lines = text.split('\n');
  const at = lines.findIndex((line) => heading.test(line));
  if (at < 0) return { body: text, tech: null };
  const first = heading.exec(lines[at] ?? '')?.[1] ?? '';
  const tech = [first.trim(), ...lines.slice(at + 1)].join('\n').trim();
  return { body: lines.slice(0, at).join('\n').trim(), tech: tech || null };
}
