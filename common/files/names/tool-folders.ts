const setOf = (names: string): ReadonlySet<string> => new Set(names.split(/\s+/));

/** Packages and caches. They never travel: no client sends or takes them, however deep they lie. */
export const cacheFolders = setOf(
  `node_modules .pnpm-store .next .nuxt .output .svelte-kit .expo .turbo .cache .parcel-cache .vercel .gradle
  __pycache__ .venv .idea`,
);

/** What else tools keep for themselves in code that somebody brings in. */
export const toolFolders: ReadonlySet<string> = new Set([
  ...cacheFolders,
  ...setOf('.git .velmora .angular .dart_tool Pods DerivedData venv .vscode'),
]);

/** Holds the code that a product was brought in from, for the agent to read. */
export const importFolder = '_import';
/** Code that isn't the product's own. Other languages install packages in `vendor` and `target`. */
export const othersCode: ReadonlySet<string> = new Set([...toolFolders, 'vendor', 'target', importFolder]);

/** Where builds put a website. */
export const builtSiteFolders = ['dist', 'build', 'out'];
/** Where builds put what they make. Pages and scripts may lie in folders of the same names. */
export const outputFolders = [...builtSiteFolders, 'coverage', 'web-build'];
