// @ts-check
/** The preview's door asks this as well, so any Node.js has to load it. */

/** Also what opens one. */
const keyStore = /\.(p12|pfx|jks|keystore|ppk|kdbx)$|\bkey(store)?\.properties$/i;
/** What pages are made of: it may show a key, and names what else they need. */
const ofPages = /\.(x?html?|[cm]?[jt]sx?|css|xml|mdx?|vue|svelte|astro)$/i;
const privateKey = /-----BEGIN [A-Z ]{0,40}PRIVATE KEY-----(\s|\\[rn])*\w{4}/;
/** No key is larger, so the beginning of a file tells. */
const mostKeyBytes = 32 * 1024;

/** @param {{ path: string, content: Uint8Array }} file */
function holdsPrivateKey({ path, content }) {
  if (keyStore.test(path)) return true;
  const start = Buffer.from(content.buffer, content.byteOffset, Math.min(content.length, mostKeyBytes));
  // Some programs write two bytes for each character.
  return !ofPages.test(path) && privateKey.test(start.toString('latin1').replace(/\0/g, ''));
}

module.exports = { holdsPrivateKey, mostKeyBytes, ofPages };
