/*
 * Serves the page of identifiers and a service that reads a bundle id's capabilities and adds to
 * them. A caller reads first and gets a `csrf` header with the answer; a change must send that
 * value back, name the right team and come while the roles include `ADMIN`, or it is refused with
 * 403.
 */
import { randomUUID } from 'node:crypto';
import { json } from '../../../cloud/http/router.ts';
import { html } from '../../../cloud/pages/html.ts';
import type { Apple, Pages } from '../apple.ts';
import { bundleCapabilities } from '../shared-records.ts';
import { team } from '../team.ts';
import { portalPage } from './keys-pages.ts';

interface Change {
  data: {
    attributes: { seedId?: string };
    relationships: {
      bundleIdCapabilities: { data: { relationships: { capability: { data: { id: string } } } }[] };
    };
  };
}

/** The page of bundle ids, and the service behind it that reads and turns on their capabilities. */
export function identifiers(apple: Apple): Pages {
  // One value for as long as this handler lives, shared by all visitors.
  const csrf = randomUUID();
  return async ({ url, method, headers, locale, body }) => {
    if (url.pathname === '/account/resources/identifiers/list')
      return portalPage(locale, 'Identifiers', html``);
    const rowId = /^\/services-account\/v1\/bundleIds\/(\w+)$/.exec(url.pathname)?.[1];
    if (!rowId) return undefined;
    const kept = bundleCapabilities(apple.folder);
    const enabled = kept.value.rows[rowId] ?? [];
    // The header alone decides that this is a read; the real method isn't looked at.
    if (headers['x-http-method-override'] === 'GET') {
      const included = enabled.map((type) => ({ type: 'bundleIdCapabilities', id: `${rowId}_${type}` }));
      return json({ data: { attributes: { seedId: team.id } }, included }, 200, { csrf });
    }
    if (method !== 'PATCH') return undefined;
    const { attributes, relationships } = (JSON.parse(body) as Change).data;
    if (headers.csrf !== csrf || attributes.seedId !== team.id || !apple.roles.includes('ADMIN'))
      return json({ error: 'You are not allowed to change this identifier' }, 403);
    const added = relationships.bundleIdCapabilities.data.map(
      (item) => item.relationships.capability.data.id,
    );
    // This only ever adds: with A and B enabled, a change that names B and C leaves A, B and C.
    kept.change(({ rows }) => Object.assign(rows, { [rowId]: [...new Set([...enabled, ...added])] }));
    await kept.saved();
    return json({});
  };
}
