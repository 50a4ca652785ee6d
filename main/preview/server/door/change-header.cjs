// @ts-check
/**
 * Changes what a request says, in both forms in which servers read it.
 * @param {import('node:http').IncomingMessage} request
 * @param {string} header
 * @param {(value: string) => string} change
 */
function changeHeader({ headers, rawHeaders }, header, change) {
  const given = headers[header];
  if (typeof given !== 'string') return;
  headers[header] = change(given);
  const at = rawHeaders.findIndex((one, n) => n % 2 === 0 && one.toLowerCase() === header);
  if (at >= 0) rawHeaders[at + 1] = change(given);
}

module.exports = { changeHeader };
