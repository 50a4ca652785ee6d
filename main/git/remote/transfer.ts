import { join, resolve } from 'node:path';
import { runApart } from '../../../common/processes/run-apart.ts';
import { orStopped } from '../../../common/waiting/or-stopped.ts';
import { makeQueues } from '../../../common/waiting/queue.ts';
import { type GitTarget, gitAuth } from './address.ts';
import type { transferOnce } from './transfer-process.ts';

const program = join(import.meta.dirname, 'transfer-process.ts');
const queues = makeQueues();

/**
 * Fetches the target's branch, or pushes a commit to it. The git library can't be stopped while it waits for a remote,
 * and would wait on one of the few threads that all file work shares: so each transfer is a process of its own.
 */
export function transfer(dir: string, target: GitTarget, more: { push?: string; signal?: AbortSignal } = {}) {
  const order = { dir, url: target.url, branch: target.branch, auth: gitAuth(target), push: more.push };
  // The person's own git settings may turn every address into one for SSH.
  const nowhere = join(dir, '.git', 'no-home');
  // Under the library's own name, the projects' programs would inherit these certificates too.
  const { TOVA_GIT_CA_FILE: trusted } = process.env;
  const env = {
    ...process.env,
    HOME: nowhere,
    XDG_CONFIG_HOME: nowhere,
    ...(trusted && { SSL_CERT_FILE: trusted }),
  };
  // It ends itself once nothing passes any more.
  const limit = { ms: 0, failure: 'the repository stopped answering' };
  const run = async () => {
    more.signal?.throwIfAborted();
    await runApart<typeof transferOnce>(program, order, more.signal, { env, ...limit });
  };
  // Also while it waits behind one that stalls.
  return orStopped(queues(resolve(dir), run), more.signal);
}
