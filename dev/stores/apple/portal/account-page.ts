/*
 * Answers `/account` with a page that shows the team's name and id, and leaves other paths to the
 * handlers after it.
 */
import type { Said } from '../../../cloud/http/router.ts';
import { html } from '../../../cloud/pages/html.ts';
import { page } from '../../pages.ts';
import type { Pages } from '../apple.ts';
import { team } from '../team.ts';

const teamId: Said = { zh: '团队 ID', en: 'Team ID', id: 'ID Tim' };

export const accountPage: Pages = ({ url, locale }) =>
  url.pathname === '/account'
    ? page('account', locale, team.name, html`<p>${teamId[locale]}: ${team.id}</p>`)
    : undefined;
