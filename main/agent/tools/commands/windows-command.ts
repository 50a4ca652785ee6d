/** On Windows these are batch files, which only the command interpreter can start. */
export const batchPrograms: ReadonlySet<string> = new Set(['npm', 'npx', 'tsc']);

const disarm = (text: string) => text.replace(/[()[\]%!^"`<>&|;, *?]/g, '^$&');

/** The interpreter reads an argument twice: on our line, and when the batch file hands it on. */
function literal(argument: string): string {
  if (/[\r\n]/.test(argument)) throw new Error('an argument with a line break cannot be handed over');
  if (/^[\w@:./\\+-]+$/.test(argument)) return argument;
  const quoted = argument.replace(/(\\*)"/g, '$1$1\\"').replace(/(\\+)$/, '$1$1');
  return disarm(disarm(`"${quoted}"`));
}

/** The arguments of `cmd.exe` that start a program with each of its own arguments as it stands. */
export const interpreterArguments = (program: string, args: readonly string[]): string[] => [
  '/d',
  '/s',
  '/c',
  `"${[program, ...args.map(literal)].join(' ')}"`,
];
