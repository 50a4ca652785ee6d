/*
 * Renders the list of API keys together with the script that brings it to life. `keysPage` runs on
 * the server and puts the source text of `behave` into the page, so `behave` can't use this
 * module's imports or constants; what it needs, such as the translated refusal, comes to it
 * through the markup. The dialogs wait in templates until the script copies them out.
 */
import { sourceOf } from '../../../../common/source-of.ts';
import type { Spoken } from '../../../cloud/http/language.ts';
import type { Said } from '../../../cloud/http/router.ts';
import { html, Markup } from '../../../cloud/pages/html.ts';
import { page } from '../../pages.ts';
import { type TeamKey, team } from '../team.ts';

export function keysPage(locale: Spoken, keys: TeamKey[]) {
  const say = (text: keyof typeof texts) => texts[text][locale];
  // A key that has a public half was already downloaded, so its row gets no button.
  const row = ({ name, id, publicKey }: TeamKey) =>
    html`<tr><td>${name}<td>${id}<td>${!publicKey && html`<button data-key="${id}">${say('download')}</button>`}`;
  const content = html`<style>td { padding: 0.25rem 1.5rem 0.25rem 0 } li { cursor: pointer }</style>
<p>Issuer ID <code>${team.issuerId}</code></p>
<button id="add" aria-label="${say('generate')}"><svg class="AddIcon" width="12" height="12" stroke="currentColor"><path d="M6 0v12M0 6h12"/></svg></button>
<table><tbody>${keys.map(row)}</tbody></table>
<template id="new-key"><dialog role="dialog">
  <label>${say('name')} <input name="name"></label>
  <div>${say('access')} <span><output></output> <input name="roles" size="1" readonly></span></div>
  <ul hidden><li class="MenuList__Item">${say('developer')}<li class="MenuList__Item">${say('admin')}</ul>
  <p role="alert" data-refused="${say('refused')}"></p>
  <button disabled>${say('generate')}</button>
</dialog></template>
<template id="download"><dialog role="dialog"><p>${say('once')}</p><button>${say('download')}</button></dialog></template>
<script>${new Markup(sourceOf(behave))}</script>`;
  return page('api-keys', locale, say('title'), content);
}

/** Runs in the page. */
function behave(): void {
  const on = (target: Element | null | undefined, type: string, act: () => unknown) =>
    target?.addEventListener(type, act);

  // Copies a template to the end of the body, opens it and returns a search limited to that
  // dialog. Closing removes the copy; otherwise the next `querySelector('dialog')` would find the
  // old one first.
  function openDialog(name: string) {
    document.body.insertAdjacentHTML('beforeend', document.getElementById(name)?.innerHTML ?? '');
    const dialog = document.querySelector('dialog');
    on(dialog, 'close', () => dialog?.remove());
    dialog?.showModal();
    return (selector: string) => dialog?.querySelector<HTMLElement>(selector);
  }

  on(document.getElementById('add'), 'click', () => {
    const find = openDialog('new-key');
    const name = () => document.querySelector<HTMLInputElement>('[name=name]')?.value;
    // The button stays disabled until there is both a typed name and a chosen role.
    const check = () => find('button')?.toggleAttribute('disabled', !name() || !find('output')?.textContent);
    on(find('[name=name]'), 'input', check);
    on(find('[name=roles]'), 'mousedown', () => find('ul')?.removeAttribute('hidden'));
    // What is inside a template isn't part of the document's tree, so this finds the items of the
    // copy and not those of the template. It has to run after the dialog was opened.
    for (const item of document.querySelectorAll('li'))
      on(item, 'click', () => {
        find('output')?.replaceChildren(item.textContent.trim());
        find('ul')?.setAttribute('hidden', '');
        check();
      });
    on(find('button'), 'click', async () => {
      // Only the name is sent; the chosen role just enables the button. On success the reload
      // fetches the list with the new key in it.
      const { ok, status } = await fetch('/keys', { method: 'POST', body: name() });
      const alert = find('[role=alert]');
      if (ok) location.reload();
      else alert?.replaceChildren(`${alert.dataset.refused} (${status})`);
    });
  });

  for (const button of document.querySelectorAll<HTMLElement>('[data-key]'))
    on(button, 'click', () =>
      on(openDialog('download')('button'), 'click', () => {
        // An attachment or a 204 leaves the page standing, so the used button must be removed
        // here. After a 204 the key wasn't handed out yet, and a reload brings its button back.
        document.querySelector('dialog')?.close();
        button.remove();
        location.assign(`/keys/${button.dataset.key}`);
      }),
    );
}

/**
 * `satisfies` checks the shape of each entry but keeps the exact names, which `say` needs for its
 * parameter type.
 */
const texts = {
  title: { zh: 'API 密钥', en: 'API keys', id: 'Kunci API' },
  name: { zh: '名称', en: 'Name', id: 'Nama' },
  access: { zh: '访问', en: 'Access', id: 'Akses' },
  admin: { zh: '管理', en: 'Admin', id: 'Administrator' },
  developer: { zh: '开发者', en: 'Developer', id: 'Pengembang' },
  generate: { zh: '生成', en: 'Generate', id: 'Buat' },
  refused: { zh: '密钥没有生成', en: 'The key was not made', id: 'Kunci tidak dibuat' },
  download: { zh: '下载', en: 'Download', id: 'Unduh' },
  once: {
    zh: '密钥只能下载一次。',
    en: 'A key can be downloaded only once.',
    id: 'Kunci hanya bisa diunduh sekali.',
  },
} satisfies Record<string, Said>;
