/*
 * Answers each request with a refusal whose reason tells how far it got: first the path is
 * checked, then the token's signature, its age and the topic. `BadDeviceToken` comes last, so it
 * means that everything before it was in order.
 */
import { createServer, type Http2Server, type IncomingHttpHeaders } from 'node:http2';
import type { Apple } from './apple.ts';
import { hostedPushKeys, hostedTeamId } from './shared-records.ts';
import { team } from './team.ts';
import { verifiedClaims } from './verify-token.ts';

const tokenLifeSeconds = 3600;

/** Apple's push service for a world without phones: it checks token and topic, and knows no device. */
export function pushService(apple: Apple): Http2Server {
  function refusal(headers: IncomingHttpHeaders): [status: number, reason: string] {
    if (!headers[':path']?.startsWith('/3/device/')) return [404, 'BadPath'];
    const teams = {
      [team.id]: apple.keys.list('push'),
      [hostedTeamId]: hostedPushKeys(apple.folder).value.keys,
    };
    // The issuer must be the very team whose keys verified the token; a token signed by one team
    // in the other's name finds no claims.
    const claims = Object.entries(teams)
      .map(([teamId, keys]) => ({ teamId, claims: verifiedClaims(headers.authorization, keys) }))
      .find(({ teamId, claims }) => claims?.iss === teamId)?.claims;
    if (!claims || !apple.takesTokens) return [403, 'InvalidProviderToken'];
    // Written as a negation so that a missing `iat`, which gives NaN, is refused too.
    if (!(Math.abs(Date.now() / 1000 - Number(claims.iat)) < tokenLifeSeconds))
      return [403, 'ExpiredProviderToken'];
    if (!/^[A-Za-z0-9-]+(\.[A-Za-z0-9-]+)+$/.test(String(headers['apns-topic']))) return [400, 'BadTopic'];
    return [400, 'BadDeviceToken'];
  }

  return createServer((request, response) => {
    // The body isn't used, but it must be drained for `end` to come.
    request.resume().on('end', () => {
      const [status, reason] = refusal(request.headers);
      response.writeHead(status, { 'content-type': 'application/json' }).end(JSON.stringify({ reason }));
    });
  });
}
