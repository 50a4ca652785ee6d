import { networkInterfaces } from 'node:os';

const privateRange = /^(192\.168\.|10\.|172\.(1[6-9]|2\d|3[01])\.)/;

/** Under which address a phone in the same network finds this computer, if it is in one. */
export function lanAddress(interfaces = networkInterfaces()): string | undefined {
  const addresses = Object.values(interfaces)
    .flatMap((list) => list ?? [])
    .filter(({ family, internal }) => family === 'IPv4' && !internal)
    .map(({ address }) => address);
  return addresses.find((address) => privateRange.test(address)) ?? addresses[0];
}
