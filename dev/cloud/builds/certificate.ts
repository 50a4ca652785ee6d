/*
 * Assembles a self-signed P-256 certificate from raw DER values. Small helpers wrap each value
 * with its tag and length, the nested body is signed, and X509Certificate parses the finished
 * bytes.
 */
import { generateKeyPairSync, randomBytes, sign, X509Certificate } from 'node:crypto';

/** One DER value of less than 65,536 bytes. */
function der(tag: number, ...parts: Buffer[]): Buffer {
  const body = Buffer.concat(parts);
  const size = body.length;
  // Below 128 the size is its own length byte. Above that, 0x81 or 0x82 tells how many bytes
  // follow, so a size of 300 becomes 82 01 2c.
  const length = size < 0x80 ? [size] : size < 0x100 ? [0x81, size] : [0x82, size >> 8, size & 0xff];
  return Buffer.concat([Buffer.from([tag, ...length]), body]);
}

const sequence = (...parts: Buffer[]) => der(0x30, ...parts);
const objectId = (hex: string) => der(0x06, Buffer.from(hex, 'hex'));
/**
 * Drops the century, the separators and the milliseconds: 2025-03-04T05:06:07.089Z becomes
 * 250304050607Z.
 */
const utcTime = (date: Date) => der(0x17, Buffer.from(date.toISOString().replace(/^..|[-:T]|\.\d+/g, '')));

const ecdsaWithSha256 = sequence(objectId('2a8648ce3d040302'));
const commonName = objectId('550403');
const neverEnds = der(0x18, Buffer.from('99991231235959Z'));

/** A self-signed certificate of a new key. The key is dropped, since nothing is ever signed here. */
export function newCertificate(name: string, now: number): X509Certificate {
  const { publicKey, privateKey } = generateKeyPairSync('ec', { namedCurve: 'P-256' });
  const subject = sequence(der(0x31, sequence(commonName, der(0x0c, Buffer.from(name)))));
  // The leading 1 keeps the number positive whatever the random bytes are.
  const serial = der(0x02, Buffer.from([1]), randomBytes(8));
  const validity = sequence(utcTime(new Date(now)), neverEnds);
  const key = publicKey.export({ type: 'spki', format: 'der' });
  // X.509 fixes this order. The same name stands as issuer and as subject, as a self-signed
  // certificate needs.
  const body = sequence(serial, ecdsaWithSha256, subject, validity, subject, key);
  // The leading 0 tells that the last byte has no unused bits. The signature covers these exact
  // body bytes.
  const signature = der(0x03, Buffer.from([0]), sign('sha256', body, privateKey));
  return new X509Certificate(sequence(body, ecdsaWithSha256, signature));
}
