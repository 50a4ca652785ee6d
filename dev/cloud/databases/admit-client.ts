import { timingSafeEqual } from 'node:crypto';
import type { Socket } from 'node:net';
import { askForPassword, fatal, message, readMessage } from './wire.ts';

const encryptionRequests = [80877103, 80877104];
const protocolVersion = 3;
const limit = 10_000;

/** Every user of this computer can reach the port. Answers the client's first message once it knows the password. */
export async function admitClient(socket: Socket, password: string): Promise<Buffer | undefined> {
  let startup = await readMessage(socket, { typed: false, limit });
  while (encryptionRequests.includes(startup.readInt32BE(4))) {
    socket.write('N');
    startup = await readMessage(socket, { typed: false, limit });
  }
  if (startup.readInt16BE(4) !== protocolVersion) return void socket.destroy();
  socket.write(askForPassword);
  const [given, right] = [await readMessage(socket, { limit }), message('p', `${password}\0`)];
  if (given.length === right.length && timingSafeEqual(given, right)) return startup;
  socket.end(fatal('28P01', 'password authentication failed'));
  return undefined;
}
