/*
 * Leads a browser through registering a push key, where each page is a form that posts to the next
 * step. Nothing is stored on the way: what was entered travels along in hidden fields, and only
 * `register` creates the key. Its answer holds the new id, which the last form posts to `download`
 * to get the file.
 */
import type { Spoken } from '../../../cloud/http/language.ts';
import { redirect } from '../../../cloud/http/router.ts';
import { html, type Markup } from '../../../cloud/pages/html.ts';
import { page } from '../../pages.ts';
import { type Apple, keyDownload, type Pages } from '../apple.ts';
import { team } from '../team.ts';

const home = '/account/resources/authkeys';

/** The portal speaks English only. */
export const portalPage = (locale: Spoken, title: string, content: Markup) =>
  page('portal', locale, title, html`<p class="team-name">${team.name} - ${team.id}</p>${content}`);

const step = (to: string, button: string, fields?: Markup) =>
  html`<form method="post" action="${home}/${to}">${fields}<button id="action-save">${button}</button></form>`;

/** The list of the team's push keys, and the five steps to a new one. Each step carries on what was entered. */
export function keysPages(apple: Apple): Pages {
  return async ({ url, method, locale, body }) => {
    if (!url.pathname.startsWith(`${home}/`)) return undefined;
    const name = url.pathname.slice(home.length + 1);
    const show = (title: string, content: Markup) => portalPage(locale, title, content);
    const keys = apple.keys.list('push');
    const entered = new URLSearchParams(body);
    // Repeats each posted field as a hidden input. Without it, the name typed at `add` would be
    // gone by the time `register` reads it.
    const carried = html`${[...entered].map(([field, value]) => html`<input type="hidden" name="${field}" value="${value}">`)}`;

    if (name === 'list') {
      const rows = keys.map((key) => html`<tr><td>${key.id}<td>${key.name}<td>Team Scoped (All Topics)`);
      const table = keys.length > 0 && html`<table><tr><th>KEY ID<th>NAME<th>APNS CONFIG${rows}</table>`;
      return show('Keys', html`${table}<p><a href="add">Create a key</a></p>`);
    }
    if (name === 'add') {
      const service = html`<input type="checkbox" id="apns" name="apns" required>
<label for="apns">Apple Push Notifications service (APNs)</label>`;
      const fields = html`<label>Key Name <input id="name" name="name" required></label>
${apple.roles.includes('ADMIN') && service}`;
      return show('Register a New Key', step('configure', 'Configure', fields));
    }
    // The steps below live on what was posted, so opening one of them by its address leads back to
    // the list.
    if (method !== 'POST') return redirect(`${home}/list`);
    if (name === 'configure') {
      // Sandbox comes first and is thus preselected; whoever leaves it so is refused at
      // `register`. The restriction has no field name, so the browser doesn't send it.
      const fields = html`${carried}
<label>Environment <select id="environment-select" name="environment"><option value="sandbox">Sandbox<option value="both">Sandbox &amp; Production</select></label>
<label>Key Restriction <select id="restriction-select"><option>Team Scoped (All Topics)</select></label>`;
      return show('Configure Key', step('configured', 'Save', fields));
    }
    if (name === 'configured') return show('Register a New Key', step('review', 'Continue', carried));
    if (name === 'review') return show('Review Your Key', step('register', 'Register', carried));
    if (name === 'download') return keyDownload(apple, entered.get('id') ?? '');
    // Only a key for both environments is registered, and only while there are fewer than two:
    // with two in the list, a third is refused. A posted step of an unknown name ends here as
    // well.
    if (name !== 'register' || entered.get('environment') !== 'both' || keys.length >= 2)
      return show('Register a New Key', html`<p role="alert">This key can't be registered.</p>`);
    const { id } = await apple.keys.add('push', entered.get('name') ?? '');
    const fields = html`<p>Key ID: ${id}</p><input type="hidden" name="id" value="${id}">`;
    return show('Download Your Key', step('download', 'Download', fields));
  };
}
