import { Refusal } from '../http/router.ts';
import type { PromptData } from './prompt-data.ts';
import { prompts } from './prompts/prompts.ts';
import { toolTexts } from './prompts/tool-texts.ts';

/** In place of a prompt the client sends this mark and a JSON object whose `kind` names the prompt. */
const promptMark = '<<tova-prompt:v1>>';
const toolMark = /<<tova-tool:v1:([^>]*)>>/g;

/** The text with each marker replaced by its prompt, and the markers found. */
export function expandPrompts(text: string, role = 'system'): { text: string; found: PromptData[] } {
  const found: PromptData[] = [];
  let expanded = '';
  let rest = text;
  for (let at = rest.indexOf(promptMark); at >= 0; at = rest.indexOf(promptMark)) {
    const json = firstObject(rest.slice(at + promptMark.length));
    const data = parsed(json);
    // A person may type anything; refused here, it would fail every later turn of the conversation.
    if (role === 'user' && data?.kind !== 'hint') {
      expanded += rest.slice(0, at + promptMark.length);
      rest = rest.slice(at + promptMark.length);
      continue;
    }
    if (!data || !Object.hasOwn(prompts, data.kind)) {
      throw new Refusal(400, `unknown prompt kind: ${data?.kind ?? 'unreadable marker'}`);
    }
    found.push(data);
    expanded += rest.slice(0, at) + prompts[data.kind as keyof typeof prompts](data);
    rest = rest.slice(at + promptMark.length + json.length);
  }
  return { text: expanded + rest, found };
}

/** The balanced object a text begins with, else nothing; other text may follow it. */
function firstObject(text: string): string {
  if (!text.startsWith('{')) return '';
  let depth = 0;
  let quoted = false;
  for (let index = 0; index < text.length; index += 1) {
    const letter = text[index];
    if (quoted) {
      if (letter === '\\') index += 1;
      else if (letter === '"') quoted = false;
    } else if (letter === '"') quoted = true;
    else if (letter === '{') depth += 1;
    else if (letter === '}') {
      depth -= 1;
      if (depth === 0) return text.slice(0, index + 1);
    }
  }
  return '';
}

function parsed(json: string): PromptData | null {
  try {
    return JSON.parse(json);
  } catch {
    return null;
  }
}

/** Replaces the markers in the descriptions of tools and of their fields, however deep they lie. */
export function expandToolTexts<T>(value: T): T {
  if (Array.isArray(value)) return value.map(expandToolTexts) as T;
  if (typeof value !== 'object' || value === null) return value;
  return Object.fromEntries(
    Object.entries(value).map(([name, entry]) => [
      name,
      name === 'description' && typeof entry === 'string' ? toolText(entry) : expandToolTexts(entry),
    ]),
  ) as T;
}

function toolText(description: string): string {
  return description
    .replace(toolMark, (_mark, id: string) => {
      const text = Object.hasOwn(toolTexts, id) ? toolTexts[id] : undefined;
      if (text === undefined) throw new Refusal(400, `unknown tool text: ${id}`);
      return `${text} `;
    })
    .trim();
}
