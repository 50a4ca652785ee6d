/*
 * Builds an X.509 certificate out of raw bytes. Small helpers wrap content as DER values,
 * constants hold the parts that don't change, and `selfSigned` nests them into a body, signs that
 * body with the key it has just made and appends the signature. `X509Certificate` then parses the
 * result, so malformed DER throws there.
 */
import { generateKeyPairSync, type KeyObject, randomBytes, sign, X509Certificate } from 'node:crypto';

/** One DER value of less than 65,536 bytes. */
function der(tag: number, ...parts: Buffer[]): Buffer {
  const body = Buffer.concat(parts);
  const size = body.length;
  // Below 128 the length is its own single byte; above that a marker tells how many bytes follow.
  // A body of 300 bytes gives 0x82, 0x01, 0x2c.
  const length = size < 0x80 ? [size] : size < 0x100 ? [0x81, size] : [0x82, size >> 8, size & 0xff];
  return Buffer.concat([Buffer.from([tag, ...length]), body]);
}

const sequence = (...parts: Buffer[]) => der(0x30, ...parts);
const objectId = (hex: string) => der(0x06, Buffer.from(hex, 'hex'));
/**
 * Cuts the century, the separators and the milliseconds: 2025-01-02T03:04:05.000Z becomes
 * 250102030405Z.
 */
const utcTime = (ms: number) =>
  der(0x17, Buffer.from(new Date(ms).toISOString().replace(/^..|[-:T]|\.\d+/g, '')));
const extension = (id: Buffer, content: Buffer) => sequence(id, der(0x04, content));

const ecdsaWithSha256 = sequence(objectId('2a8648ce3d040302'));
const commonName = objectId('550403');
const altName = objectId('551d11');
const limits = objectId('551d13');
const version3 = der(0xa0, der(0x02, Buffer.from([2])));
const neverEnds = der(0x18, Buffer.from('99991231235959Z'));

export interface CertificateTerms {
  name: string;
  from: number;
  /** Without it the certificate never ends. */
  until?: number;
  /** The one host it is good for. */
  host?: string;
}

/** A new key, and a certificate that it has signed for itself and that may sign no other. */
export function selfSigned({ name, from, until, host }: CertificateTerms): {
  key: KeyObject;
  certificate: X509Certificate;
} {
  const { publicKey, privateKey } = generateKeyPairSync('ec', { namedCurve: 'P-256' });
  const subject = sequence(der(0x31, sequence(commonName, der(0x0c, Buffer.from(name)))));
  const hosts = host ? [extension(altName, sequence(der(0x82, Buffer.from(host))))] : [];
  // The subject appears twice because the first is the issuer. The 1 before the random bytes keeps
  // the serial number positive.
  const body = sequence(
    version3,
    der(0x02, Buffer.from([1]), randomBytes(8)),
    ecdsaWithSha256,
    subject,
    sequence(utcTime(from), until ? utcTime(until) : neverEnds),
    subject,
    publicKey.export({ type: 'spki', format: 'der' }),
    der(0xa3, sequence(...hosts, extension(limits, sequence()))),
  );
  // The zero byte says that the last byte of the bit string has no unused bits.
  const signature = der(0x03, Buffer.from([0]), sign('sha256', body, privateKey));
  return { key: privateKey, certificate: new X509Certificate(sequence(body, ecdsaWithSha256, signature)) };
}
