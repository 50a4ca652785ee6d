const rules = [
  /^(\.velmora|dist|out|coverage|web-build)\//,
  /(^|\/)(\.DS_Store|Thumbs\.db|desktop\.ini)$|\.(tsbuildinfo|log)$/,
  /(^|\/)(node_modules|__pycache__)\//,
  /(^|\/)\.(next|expo|turbo|cache|parcel-cache|vercel|svelte-kit|nuxt|output|venv|gradle|pnpm-store|idea)\//,
  /(^|\/)(android\/(build|app\/build|\.cxx)|ios\/(build|Pods))\//,
];

/** Our own state, packages, caches and what a build makes. */
export const isNeverUploaded = (path: string): boolean => rules.some((rule) => rule.test(path));
