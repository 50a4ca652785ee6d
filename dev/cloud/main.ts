import { fstatSync } from 'node:fs';
import { parseArgs } from 'node:util';
import { localCloudPort } from '../../shared/cloud-address.ts';
import { modelSourceOf } from './model/upstream.ts';
import { startCloud } from './server.ts';

// node dev/cloud/main.ts --state FOLDER [--port 0]
const { values } = parseArgs({
  options: {
    port: { type: 'string', default: process.env.TOVA_CLOUD_PORT ?? String(localCloudPort) },
    state: { type: 'string', default: process.env.TOVA_CLOUD_STATE ?? 'local-cloud' },
  },
});

const say = (line: string) => console.log(`[cloud] ${line}`);

try {
  const cloud = await startCloud({
    port: Number(values.port),
    stateFolder: values.state,
    log: say,
    model: modelSourceOf(process.env),
  });
  say(cloud.url);
  let ending = false;
  const end = async () => {
    if (ending) return;
    ending = true;
    await cloud.close();
    process.exit(0);
  };
  process.on('SIGTERM', end);
  process.on('SIGINT', end);
  if (startedByAnother()) process.stdin.on('end', end).on('error', end).resume();
} catch (error) {
  console.error(`[cloud] could not start: ${(error as Error).message}`);
  process.exit(1);
}

/** Input from a pipe ends with whoever started the cloud, and then the cloud ends too. */
function startedByAnother(): boolean {
  try {
    const input = fstatSync(0);
    return input.isFIFO() || input.isSocket();
  } catch {
    return false;
  }
}
