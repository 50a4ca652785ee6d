/*
 * Builds a script that turns on capabilities of one bundle id from inside Apple's portal, with the
 * session of the person signed in there. The function is sent as source text together with its
 * order and its translated messages, since it can't reach `pushText` from the page. In the page it
 * reads what is enabled, sends what is missing, and reads again to see whether the portal did it.
 * Each way out is a string, which the caller takes apart.
 */
import { sourceOf } from '../../../../common/source-of.ts';
import { pushText } from '../messages/push-messages.ts';

export interface CapabilityOrder {
  teamId: string;
  /** The portal's own id of the bundle id. */
  bundleRowId: string;
  types: string[];
}

/**
 * Texts translated beforehand; a `%` in them marks where the page fills in its values.
 */
type Said = Record<'signedOut' | 'answered' | 'noEffect' | 'lost' | 'comma', string>;

interface BundleAnswer {
  data?: { attributes?: { seedId?: string } };
  included?: {
    type: string;
    id: string;
    attributes?: { enabled?: boolean };
    relationships?: { capability?: { data?: { id?: string } } };
  }[];
}

/** The page script, which answers `OK already`, `OK enabled` or `ERR` and a reason. */
export const enableCapabilitiesScript = (order: CapabilityOrder): string =>
  sourceOf(enableInPage, order, {
    signedOut: pushText('portal.signedOut'),
    answered: pushText('portal.answered', { answer: '%' }),
    noEffect: pushText('caps.noEffect', { types: '%' }),
    lost: pushText('caps.lost', { types: '%' }),
    comma: pushText('comma'),
  });

/** Runs in the portal's page, and may use nothing from outside itself. */
async function enableInPage({ teamId, bundleRowId, types }: CapabilityOrder, said: Said): Promise<string> {
  // The replacement is a function because `replace` would read signs such as `$&` in a plain
  // string as patterns, and the values can hold text from the portal.
  const failure = (text: string, ...values: string[]) =>
    new Error(text.replace('%', () => values.join(said.comma)));
  // Shared by all requests and changed by `ask`, which adds the latest csrf values.
  const headers: Record<string, string> = {
    'Content-Type': 'application/vnd.api+json',
    Accept: 'application/vnd.api+json, application/json',
    'X-Requested-With': 'XMLHttpRequest',
  };

  async function ask(method: string, body: object, more = {}): Promise<BundleAnswer> {
    const response = await fetch(`/services-account/v1/bundleIds/${encodeURIComponent(bundleRowId)}`, {
      method,
      credentials: 'include',
      headers: { ...headers, ...more },
      body: JSON.stringify(body),
    });
    // The tokens of one answer go out with the next request. The first read therefore has to come
    // before the PATCH, which would otherwise carry none.
    for (const name of ['csrf', 'csrf_ts']) {
      const value = response.headers.get(name);
      if (value) headers[name] = value;
    }
    const text = await response.text();
    // Tested before the general failure, so that an ended session is told as such and not as a
    // bare 401.
    if (response.status === 401) throw failure(said.signedOut);
    if (!response.ok)
      throw failure(said.answered, `${response.status} ${text.replace(/\s+/g, ' ').slice(0, 200)}`);
    // An empty body becomes an empty object, as `JSON.parse` would throw on it.
    return text ? JSON.parse(text) : {};
  }

  async function read() {
    const urlEncodedQueryParams =
      'include=bundleIdCapabilities,bundleIdCapabilities.capability,bundleIdCapabilities.appGroups&limit[bundleIdCapabilities]=200';
    // A read sent as a POST, with the override header naming GET, so that the team and the query
    // can travel in the body.
    const { data, included = [] } = await ask(
      'POST',
      { teamId, urlEncodedQueryParams },
      { 'X-HTTP-Method-Override': 'GET' },
    );
    // A capability counts as enabled unless it says `false`. Its type comes from the relationship,
    // or else from the row's own id: with the bundle `row1`, `row1_PUSH_NOTIFICATIONS` gives
    // `PUSH_NOTIFICATIONS`.
    const enabled = included
      .filter(({ type, attributes }) => type === 'bundleIdCapabilities' && attributes?.enabled !== false)
      .map(
        ({ id, relationships }) => relationships?.capability?.data?.id ?? id.replace(`${bundleRowId}_`, ''),
      );
    return { seedId: data?.attributes?.seedId, enabled };
  }

  try {
    const { seedId, enabled: before } = await read();
    // Only what is still off is sent. If A is on and A and B are wanted, the list holds B alone.
    const items = types
      .filter((type) => !before.includes(type))
      .map((id) => ({
        type: 'bundleIdCapabilities',
        attributes: { enabled: true, settings: [] },
        relationships: { capability: { data: { type: 'capabilities', id } } },
      }));
    if (items.length === 0) return 'OK already';
    await ask('PATCH', {
      data: {
        type: 'bundleIds',
        id: bundleRowId,
        attributes: { teamId, seedId, permissions: { edit: true, delete: true } },
        relationships: { bundleIdCapabilities: { data: items } },
      },
    });
    // A successful answer to the PATCH isn't proof, so the state is read afresh. Every wanted type
    // must be on now, and every type from before must still be on.
    const { enabled } = await read();
    const off = (wanted: string[]) => wanted.filter((type) => !enabled.includes(type));
    if (off(types).length > 0) throw failure(said.noEffect, ...off(types));
    if (off(before).length > 0) throw failure(said.lost, ...off(before));
    return 'OK enabled';
  } catch (error) {
    // Errors leave as text too; the caller cuts off the four characters of `ERR ` and shows the
    // rest.
    return `ERR ${error instanceof Error ? error.message : error}`;
  }
}
