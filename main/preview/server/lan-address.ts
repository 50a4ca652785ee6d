import { createSocket } from 'node:dgram';
import { connect } from 'node:net';
import { networkInterfaces } from 'node:os';
import { within } from '../../../common/waiting/within.ts';

/** Kept for documentation: nobody has this address, but the way there begins like any other. */
const outside = '192.0.2.1';
const connectMs = 1000;
const privateRange = /^(192\.168\.|10\.|172\.(1[6-9]|2\d|3[01])\.)/;

/** Under which address a phone in the same network finds this computer, if it is in one. */
export async function lanAddress(): Promise<string | undefined> {
  return (await addressOnTheWayOut()) ?? anyAddress();
}

/** Whether a server answers there: many answer only this computer itself. */
export async function isOpenAt(address: string, port: number): Promise<boolean> {
  const open = Promise.withResolvers<boolean>();
  const socket = connect({ host: address, port });
  socket.on('connect', () => open.resolve(true));
  socket.on('error', () => open.resolve(false));
  try {
    return (await within(connectMs, open.promise)) === true;
  } finally {
    socket.destroy();
  }
}

/** Virtual adapters have addresses too, which no phone can reach. Sends nothing. */
function addressOnTheWayOut(): Promise<string | undefined> {
  const socket = createSocket('udp4');
  return new Promise<string | undefined>((resolve) => {
    socket.on('error', () => resolve(undefined));
    socket.on('connect', () => resolve(socket.address().address));
    socket.connect(9, outside);
  }).finally(() => socket.close());
}

/** For a network that leads nowhere else. */
function anyAddress(): string | undefined {
  const addresses = Object.values(networkInterfaces())
    .flatMap((list) => list ?? [])
    .filter(({ family, internal }) => family === 'IPv4' && !internal)
    .map(({ address }) => address);
  return addresses.find((address) => privateRange.test(address)) ?? addresses[0];
}
