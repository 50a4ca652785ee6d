// `npm start`. Once all is installed, npm runs this with the application's own Node.js, and one process does it all.
import { spawn } from 'node:child_process';
import module from 'node:module';
import { fileURLToPath } from 'node:url';

const pathOf = (name) => fileURLToPath(new URL(name, import.meta.url));

module.enableCompileCache?.(pathOf('../dist/compiled'));
const { ownNode } = await import('./set-up.mjs');
const node = ownNode();

if (node === process.execPath) {
  await import('./start.ts');
} else {
  const child = spawn(node, [pathOf('start.ts'), ...process.argv.slice(2)], { stdio: 'inherit' });
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, () => child.kill(signal));
  child.on('exit', (code) => process.exit(code ?? 1));
}
