import { createServer, type Server } from 'node:net';
import { listen } from '../cloud/http/listen.ts';

/**
 * Holds a port for a server whose code is loaded only when somebody first connects, so that its address is known from
 * the start at no cost. The port doesn't keep the process alive.
 */
export async function openDoor(load: () => Promise<Server>): Promise<{ port: number; close(): void }> {
  let server: Promise<Server> | undefined;
  const door = createServer({ pauseOnConnect: true }, async (socket) => {
    socket.unref().on('error', () => {});
    server ??= load();
    try {
      (await server).emit('connection', socket);
      socket.resume();
    } catch (error) {
      console.warn('[stores] A stand-in could not start:', error);
      server = undefined;
      socket.destroy();
    }
  }).unref();
  return { port: await listen(door, 0), close: () => void door.close() };
}
