// @ts-check
/** What no visitor may read, whoever names it. The preview's door asks it as well, so any Node.js has to load this file. */

/** Also the passwords of one. */
const keyStore = /\.(p12|pfx|jks|keystore|ppk|kdbx)$|\bkey(store)?\.properties$/i;
/** Everybody would get it as a text where no server runs it. */
const serverCode = /\.(php\d?|phtml|aspx?|jsp)$/i;
/** What pages are made of. It may show a key, and names what else they need. */
const ofPages = /\.(x?html?|[cm]?[jt]sx?|css|xml|mdx?|vue|svelte|astro)$/i;

const privateKey = /-----BEGIN [A-Z ]{0,40}PRIVATE KEY-----(\s|\\[rn])*\w{4}/;
/** None is larger, so the beginning of a file tells. */
const mostKeyBytes = 32 * 1024;

/** What a file is a copy of: `mail.php.bak` holds the same as `mail.php`. */
const originalOf = (/** @type {string} */ path) => path.replace(/(\.(bak|old|orig|gz|zip)|~)+$/i, '');

/**
 * Whether a file holds a private key, by its name and its first bytes.
 * @param {{ path: string, content: Uint8Array }} file
 */
function holdsPrivateKey({ path, content }) {
  const name = originalOf(path);
  if (keyStore.test(name)) return true;
  if (ofPages.test(name)) return false;
  const start = Buffer.from(content.buffer, content.byteOffset, Math.min(content.length, mostKeyBytes));
  // Some programs write two bytes for each character.
  return privateKey.test(start.toString('latin1').replace(/\0/g, ''));
}

/** @param {{ path: string, content: Uint8Array }} file */
const isPrivateFile = (file) => serverCode.test(originalOf(file.path)) || holdsPrivateKey(file);

module.exports = { holdsPrivateKey, isPrivateFile, mostKeyBytes, ofPages, originalOf };
