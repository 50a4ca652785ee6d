import { isPublicVariable } from '../../../common/formats/env-text.ts';

/** Where tools show a website unless they are told another port. Other programs may keep to one of their own. */
const usualPorts: readonly [RegExp, number][] = [
  [/\b(next|nuxt|react-scripts)\b/, 3000],
  [/\bastro\b/, 4321],
  [/\bng\b/, 4200],
  [/\bvite\b/, 5173],
];
const toldPort = /\s(?:-p|--port)[\s=](\d+)/;

/**
 * A product's variables may name its own address, as its maker's computer has it: sign-ins lead there, and pages ask
 * there. Answers those that are other here; a server goes by `localhost`, and only its page by the name in the browser.
 * @param script What starts this one server.
 */
export function ownAddresses(
  variables: ReadonlyMap<string, string>,
  script: string,
  here: { port: number; url: string },
): Record<string, string> {
  const usual = usualPorts.find(([tool]) => tool.test(script))?.[1];
  if (usual === undefined) return {};
  const port = toldPort.exec(script)?.[1] ?? usual;
  const there = new RegExp(`http://(localhost|127\\.0\\.0\\.1):${port}(?!\\d)`, 'g');
  const changed = [...variables].map(([name, value]) => [
    name,
    value.replace(there, isPublicVariable(name) ? here.url : `http://localhost:${here.port}`),
  ]);
  return Object.fromEntries(changed.filter(([name = '', value]) => value !== variables.get(name)));
}
