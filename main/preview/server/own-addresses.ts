import { isPublicVariable } from '../../../common/formats/env-text.ts';
import { serversOf, startsSeveral } from './starts-several.ts';

/** These heed `PORT`, also where a script starts other servers beside them. */
const heedsPort = /\b(next|nuxt|react-scripts)\b/;
/** Where tools show a website unless they are told another port. */
const usualPorts: readonly [RegExp, number][] = [
  [heedsPort, 3000],
  [/\bastro\b/, 4321],
  [/\bng\b/, 4200],
  [/\bvite\b/, 5173],
];
const toldPort = /\s(?:-p|--port)[\s=](\d+)/;
/** Programs of the product's own say so that they take the port they are told, and which one else. */
const portInCode = /\bPORT\b\)?\s*(?:\|\||\?\?)\s*["']?(\d+)/;

/** The file with the product's own program that a script starts, if it names one. */
export const ownProgram = (script: string): string =>
  /(?<=\s)[\w@./-]+\.[cm]?[jt]s(?![\w./-])/.exec(script)?.[0] ?? '';

/**
 * A product's variables may name its own address, as its maker's computer has it: sign-ins lead there, and pages ask
 * there. Answers those that are other here; a server goes by `localhost`, and only its page by the name in the browser.
 * @param code The product's own program that the script starts, if any.
 */
export function ownAddresses(
  variables: ReadonlyMap<string, string>,
  script: string,
  code: string,
  here: { port: number; url: string },
): Record<string, string> {
  const port = portElsewhere(script, Number(variables.get('PORT') ?? portInCode.exec(code)?.[1]));
  if (!port) return {};
  const there = new RegExp(`http://(localhost|127\\.0\\.0\\.1):${port}(?!\\d)`, 'g');
  const changed = [...variables].map(([name, value]) => [
    name,
    value.replace(there, isPublicVariable(name) ? here.url : `http://localhost:${here.port}`),
  ]);
  return Object.fromEntries(changed.filter(([name = '', value]) => value !== variables.get(name)));
}

/** At which port its maker's computer has the website that gets another one here. */
function portElsewhere(script: string, ownPort: number): number | undefined {
  if (startsSeveral(script)) {
    const website = serversOf(script)?.find((program) => heedsPort.test(program));
    return website === undefined || toldPort.test(website) ? undefined : 3000;
  }
  const usual = usualPorts.find(([tool]) => tool.test(script))?.[1];
  return usual === undefined ? ownPort : Number(toldPort.exec(script)?.[1] ?? usual);
}
