// @ts-check
/**
 * Next.js watches the files that a stylesheet is made of only once it is made. What is written meanwhile, as by an agent,
 * would stand on the page without its looks until the next change. So the stylesheet is made anew for that.
 */
const fs = require('node:fs');
const Module = require('node:module');
const { dirname, resolve } = require('node:path');

const maker = '@tailwindcss/postcss';
/** By then its files are watched, on a busy computer, too. */
const watchedMs = 2000;
/** One more of these files, for us to change. */
const note = resolve('node_modules/.cache/late-changes');

/** @typedef {{ messages: { type: string, file?: string }[] }} Result */
const watchLateChanges = {
  postcssPlugin: 'late-changes',
  prepare(/** @type {Result} */ { messages }) {
    const begun = Date.now();
    const isLate = (/** @type {string} */ place) =>
      (fs.statSync(place, { throwIfNoEntry: false })?.mtimeMs ?? 0) >= begun;
    return {
      OnceExit() {
        const files = messages.flatMap(({ type, file }) => (type === 'dependency' && file ? [file] : []));
        if (files.length === 0) return;
        messages.push({ type: 'dependency', file: note });
        setTimeout(() => {
          // New files show by their folders.
          if (![...files, ...files.map(dirname)].some(isLate)) return;
          fs.mkdirSync(dirname(note), { recursive: true });
          fs.writeFileSync(note, String(begun));
        }, watchedMs).unref();
      },
    };
  },
};

function heedLateChanges() {
  const loader = /** @type {any} */ (Module);
  const { _load: load } = loader;
  loader._load = function (/** @type {string} */ name, /** @type {any[]} */ ...rest) {
    const loaded = load.call(this, name, ...rest);
    if (name !== maker) return loaded;
    const make = (/** @type {unknown} */ options) => {
      const made = loaded(options);
      return { ...made, plugins: [...made.plugins, watchLateChanges] };
    };
    return Object.assign(make, { postcss: true });
  };
}

module.exports = { heedLateChanges };
