// @ts-check
/** The one rule for what no visitor may read. The preview's door asks it as well, so any Node.js has to load this file. */

/** Stores of keys and their passwords, and code that everybody would get as a text where no server runs it. */
const privateName =
  /(\.(p12|pfx|jks|keystore|ppk|kdbx|php\d?|phtml|aspx?|jsp)|(^|\/)key(store)?\.properties)(\.(bak|old|orig|save|swp|\d+)|~)*$/i;

/** In such a file a key may stand anywhere; `talk.key` may be a presentation, and a certificate is for everybody. */
const keyFile = /\.(pem|key|p8|crt|cer|ovpn)(\.(bak|old|orig)|~)*$/i;
/** Any other begins with the key or its certificate, or is the JSON of an account. Pages only show keys. */
const keyText = /^[^!-~]*(?:-----BEGIN |[[{][\s\S]*"private_?key"\s*:\s*"-----BEGIN )/i;

/** None is larger, so the beginning of a file tells. */
const mostKeyBytes = 32 * 1024;

/**
 * Whether a file holds a private key or a server's code, by its name and its first bytes.
 * @param {{ path: string, content: Uint8Array }} file
 */
function isPrivateFile({ path, content }) {
  if (privateName.test(path)) return true;
  const start = Buffer.from(content.buffer, content.byteOffset, Math.min(content.length, mostKeyBytes));
  // Some programs write two bytes for each character.
  const text = start.toString('latin1').replace(/\0/g, '');
  return /-----BEGIN [A-Z ]{0,40}PRIVATE KEY/.test(text) && (keyFile.test(path) || keyText.test(text));
}

module.exports = { isPrivateFile, mostKeyBytes };
