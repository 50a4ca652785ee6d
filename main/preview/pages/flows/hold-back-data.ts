import { Transform } from 'node:stream';

const close = 8;
const maskBytes = 4;

/** Lets only the signs of life of a web socket's page through; calls once, and no more, when it sends data. */
export function holdBackData(onData: () => void): Transform {
  let rest: Buffer = Buffer.alloc(0);
  return new Transform({
    transform(chunk: Buffer, _encoding, done) {
      rest = Buffer.concat([rest, chunk]);
      while (rest.length >= 2) {
        const [first = 0, second = 0] = rest;
        // Frames for closing, asking and answering are always short.
        if ((first & 15) < close) {
          onData();
          return;
        }
        const length = 2 + maskBytes + (second & 127);
        if (rest.length < length) break;
        this.push(rest.subarray(0, length));
        rest = rest.subarray(length);
      }
      done();
    },
  });
}
