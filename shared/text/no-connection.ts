/** What browsers, Node.js and systems say when nothing came through. */
export const noConnection =
  /fetch failed|failed to fetch|socket hang up|network ?error|net::ERR_|ECONNRE(?:SET|FUSED)|ENOTFOUND|ETIMEDOUT|EAI_AGAIN/i;
