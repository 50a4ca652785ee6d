/**
 * The text that runs a function of ours in a page, with its arguments written out. Such a function may use
 * nothing from outside itself but the page; helpers are handed to it as arguments.
 */
export function sourceOf<Arguments extends unknown[]>(
  script: (...args: Arguments) => unknown,
  ...args: Arguments
): string {
  const texts = args.map((arg) => (typeof arg === 'function' ? `(${arg})` : `${JSON.stringify(arg)}`));
  return `(${script})(${texts.join(', ')});`;
}
