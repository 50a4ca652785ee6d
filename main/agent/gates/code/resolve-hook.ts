import { sourceOf } from '../../../../common/source-of.ts';

/** Runs before each test file, written out as text: it may use nothing from outside itself. */
function resolveLikeTheBundler(): void {
  const { registerHooks } = process.getBuiltinModule('node:module');
  const { pathToFileURL } = process.getBuiltinModule('node:url');
  registerHooks({
    resolve(written, context, next) {
      const aliased = written.startsWith('@/') && `${process.env.VELMORA_ALIAS_ROOT}/${written.slice(2)}`;
      const name = aliased ? pathToFileURL(aliased).href : written;
      const lacksEnding = /^(\.|file:)/.test(name) && !/\.[cm]?[jt]sx?$/.test(name);
      const failures: unknown[] = [];
      for (const ending of lacksEnding ? ['', '.ts', '.tsx', '/index.ts'] : ['']) {
        try {
          return next(name + ending, context);
        } catch (error) {
          failures.push(error);
        }
      }
      throw failures[0];
    },
  });
}

/** Lets Node.js find `@/` imports and imports without an ending, as the product's code writes them. */
export const resolveHook = sourceOf(resolveLikeTheBundler);
