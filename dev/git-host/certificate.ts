import { generateKeyPairSync, randomBytes, sign, X509Certificate } from 'node:crypto';

const dayMs = 86_400_000;

/** One value in the encoding of certificates: its kind, its length, its content. */
function value(tag: number, ...content: Buffer[]): Buffer {
  const body = Buffer.concat(content);
  const { length } = body;
  const size =
    length < 0x80 ? [length] : length < 0x100 ? [0x81, length] : [0x82, length >> 8, length & 0xff];
  return Buffer.concat([Buffer.from([tag, ...size]), body]);
}

const hex = (digits: string) => Buffer.from(digits, 'hex');
const sequence = (...content: Buffer[]) => value(0x30, ...content);
const identifier = (digits: string) => value(0x06, hex(digits));
const time = (ms: number) =>
  value(0x17, Buffer.from(new Date(ms).toISOString().replace(/^\d\d|[-:T]|\.\d+/g, '')));
const extension = (name: string, content: Buffer) => sequence(identifier(name), value(0x04, content));

const names = {
  ecdsaWithSha256: '2a8648ce3d040302',
  commonName: '550403',
  altName: '551d11',
  limits: '551d13',
};

/** Good for localhost alone, and for signing no other. Its key is never written down, so it dies with the process. */
export function makeCertificate(): { key: string; cert: string } {
  const { publicKey, privateKey } = generateKeyPairSync('ec', { namedCurve: 'P-256' });
  const serial = Buffer.concat([hex('01'), randomBytes(8)]);
  const commonName = value(0x0c, Buffer.from(`Tova git host ${serial.toString('hex')}`));
  const subject = sequence(value(0x31, sequence(identifier(names.commonName), commonName)));
  const algorithm = sequence(identifier(names.ecdsaWithSha256));
  const loopback = extension(names.altName, sequence(value(0x82, Buffer.from('localhost'))));
  const signed = sequence(
    value(0xa0, value(0x02, hex('02'))),
    value(0x02, serial),
    algorithm,
    subject,
    sequence(time(Date.now() - dayMs), time(Date.now() + 365 * dayMs)),
    subject,
    publicKey.export({ type: 'spki', format: 'der' }),
    value(0xa3, sequence(loopback, extension(names.limits, sequence()))),
  );
  const whole = sequence(signed, algorithm, value(0x03, hex('00'), sign('sha256', signed, privateKey)));
  return {
    key: privateKey.export({ type: 'pkcs8', format: 'pem' }).toString(),
    cert: new X509Certificate(whole).toString(),
  };
}
