import { matchesGlob } from 'node:path';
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

const atThisComputer = /\b((?:http|ws):\/\/)(?:localhost|127\.0\.0\.1)(?=:\d)/g;

/** The file with the product's own program that a script starts, if it names one. */
export const ownProgram = (script: string): string =>
  /(?<=\s)[\w@./-]+\.[cm]?[jt]s(?![\w./-])/.exec(script)?.[0] ?? '';

/**
 * At which port its maker's computer has the website that gets another one here.
 * @param code The product's own program that the script starts, if any.
 */
export function portElsewhere(
  script: string,
  scripts: Readonly<Record<string, string>>,
  code: string,
  ownPort?: string,
): number | undefined {
  if (startsSeveral(script)) {
    const programs = [...(serversOf(script) ?? []), ...namedCommands(script, scripts)];
    const website = programs.find((program) => heedsPort.test(program));
    return website === undefined || toldPort.test(website) ? undefined : 3000;
  }
  const usual = usualPorts.find(([tool]) => tool.test(script))?.[1];
  const port = usual ? (toldPort.exec(script)?.[1] ?? usual) : (ownPort ?? portInCode.exec(code)?.[1]);
  return Number(port) || undefined;
}

/** What a script starts by the names of others. */
function namedCommands(script: string, scripts: Readonly<Record<string, string>>): string[] {
  const names = script.split(/[\s"']+/).map((word) => word.replace(/^(npm|pnpm|yarn|bun):/, ''));
  const others = Object.entries(scripts).filter(([, command]) => command !== script);
  return others.filter(([name]) => names.some((one) => matchesGlob(name, one))).map(([, command]) => command);
}

/**
 * A product's variables may name its own address, as its maker's computer has it: sign-ins lead there, and pages ask
 * there. Answers those that are other here; a server goes by `localhost`, and only its page by the name in the browser.
 */
export function ownAddresses(
  variables: ReadonlyMap<string, string>,
  elsewhere: number | undefined,
  here: { port: number; url: string; hasApi: boolean },
): Record<string, string> {
  const there = new RegExp(`http://(localhost|127\\.0\\.0\\.1):${elsewhere}(?!\\d)`, 'g');
  const { hostname } = new URL(here.url);
  const changed = [...variables].map(([name, value]) => {
    if (!isPublicVariable(name)) return [name, value.replace(there, `http://localhost:${here.port}`)];
    const own = value.replace(there, here.url);
    // Browsers give an API the cookies of its page, and the other way round, only under the same name.
    return [name, here.hasApi ? own.replace(atThisComputer, `$1${hostname}`) : own];
  });
  return Object.fromEntries(changed.filter(([name = '', value]) => value !== variables.get(name)));
}
