// The cloud's own process. `scripts/start/local-cloud.ts` starts it, holds its port and hands it each connection.
import { createServer } from 'node:http';
import type { CloudNews, CloudOrder } from './messages.ts';
import { modelSourceOf } from './model/upstream.ts';
import { makeCloud } from './server.ts';

/**
 * Without an IPC channel `process.send` is undefined, and the optional call then skips the message
 * and `then` alike.
 */
const tell = (news: CloudNews, then = () => {}) => process.send?.(news, then);
const server = createServer();
let close = async (): Promise<unknown> => undefined;

// The server never listens itself: each connection arrives as a message with its socket, and
// emitting it as `connection` makes the HTTP server read requests from it. A message without a
// socket is passed over.
process.on('message', (order: CloudOrder, socket) => {
  if (order.kind === 'start') start(order);
  else if (socket) server.emit('connection', socket);
});
// Whoever started the cloud has ended, however that came.
for (const event of ['disconnect', 'SIGTERM', 'SIGINT']) {
  process.on(event, () => void close().finally(() => process.exit(0)));
}

function start({
  address,
  stateFolder,
  packageStore,
  packSigningKey,
  controls,
}: CloudOrder & { kind: 'start' }): void {
  try {
    const cloud = makeCloud({
      ...{ address, stateFolder, packageStore, packSigningKey, controls },
      log: (line) => console.log(`[cloud] ${line}`),
      onUnseenMail: () => tell({ kind: 'mail' }),
      onGitCertificate: (certificate) => tell({ kind: 'git-host', certificate }),
      model: modelSourceOf(process.env),
    });
    // Both are set before `ready` is told, so whoever waits for that news finds requests answered.
    close = cloud.close;
    server.on('request', cloud.answer);
    tell({ kind: 'ready' });
  } catch (error) {
    const reason = error instanceof Error ? error.message : String(error);
    // The exit waits for the callback of the send, since leaving at once could lose the reason.
    tell({ kind: 'failed', reason }, () => process.exit(1));
  }
}
