import { type ChildProcess, spawn } from 'node:child_process';

/**
 * Interrupts the child when this process ends, also when it is killed: a watcher holds a pipe to us, which the
 * system then closes. For a program that takes no pipe of its own.
 */
export function endWithUs(child: ChildProcess): void {
  if (child.pid === undefined) return;
  const watch = `process.stdin.on('close', () => process.kill(${child.pid}, 'SIGINT')).resume()`;
  const watcher = spawn(process.execPath, ['-e', watch], {
    stdio: ['pipe', 'ignore', 'ignore'],
    windowsHide: true,
  });
  watcher.on('error', (error) => console.warn(`${child.spawnfile} would outlive a crash:`, error.message));
  child.once('exit', () => watcher.kill());
}
