import { sourceOf } from '../../../../common/source-of.ts';

/** What controls are called in the three languages of App Store Connect. */
export const ascButtonTexts = {
  admin: ['管理', 'Admin', 'Administrator'],
  generate: ['生成', 'Generate', 'Buat'],
  download: ['下载', 'Download', 'Unduh'],
};

export const keysPath = '/access/integrations/api';

// Everything below runs in Apple's page, and may use nothing from outside itself but the `Page` it is handed.

function pageOf(texts: typeof ascButtonTexts) {
  const textOf = (element?: Element | null) =>
    (element instanceof HTMLElement ? element.innerText : '').replace(/\s+/g, ' ').trim();
  const all = (selector: string, root: ParentNode | null | undefined) => [
    ...(root?.querySelectorAll<HTMLElement>(selector) ?? []),
  ];
  const enabled = (control: Element) =>
    !control.hasAttribute('disabled') && control.getAttribute('aria-disabled') !== 'true';
  const dialog = document.querySelector('[role="dialog"]') ?? document.querySelector('[class*="Modal"]');
  return {
    textOf,
    all,
    enabled,
    dialog,
    addButton: document.querySelector('button svg[class*="AddIcon"]')?.closest('button'),
    rows: all('tbody tr', document.querySelector('table')),
    menuItems: all('li[class*="MenuList__Ite"]', document),
    input: (name: string) => dialog?.querySelector<HTMLInputElement>(`input[name="${name}"]`),
    control: (does: keyof typeof texts, root: ParentNode | null | undefined) =>
      all('button, a', root).find((one) => texts[does].includes(textOf(one)) && enabled(one)),
  };
}

type Page = ReturnType<typeof pageOf>;

/** The text that runs one of the steps below. */
export function onKeysPage<Given extends unknown[]>(
  step: (page: Page, ...given: Given) => string,
  ...given: Given
): string {
  return sourceOf(
    (run, makePage, texts, values) => run(makePage(texts), ...values),
    step,
    pageOf,
    ascButtonTexts,
    given,
  );
}

export function probe(page: Page, connectOrigin: string, signInOrigin: string, path: string) {
  if (location.origin === signInOrigin || location.pathname.includes('/login')) return 'login';
  if (document.readyState !== 'complete' || location.origin !== connectOrigin) return 'wait';
  if (location.pathname.replace(/\/$/, '') === path) return page.addButton ? 'ready' : 'wait';
  return document.querySelector('nav, header') ? 'elsewhere' : 'wait';
}

export interface KeysTable {
  rows: string[][];
  issuers: string[];
}

export function readTable({ rows, all, textOf }: Page) {
  const uuid = /^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/i;
  const table: KeysTable = {
    rows: rows.map((row) => all('td, th', row).map(textOf)),
    issuers: all('span, div, p, code', document)
      .filter((element) => element.childElementCount === 0)
      .map(textOf)
      .filter((text) => uuid.test(text)),
  };
  return JSON.stringify(table);
}

export function clickAdd({ addButton, enabled }: Page) {
  if (!addButton) return 'missing';
  if (!enabled(addButton)) return 'disabled';
  addButton.click();
  return 'ok';
}

export function enterName({ input }: Page, keyName: string) {
  const [name, roles] = [input('name'), input('roles')];
  if (!name || !roles) return 'wait';
  // The page's framework replaces the element's setter, and wouldn't notice a value that came through it.
  Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set?.call(name, keyName);
  for (const type of ['input', 'change']) name.dispatchEvent(new Event(type, { bubbles: true }));
  roles.focus();
  roles.click();
  roles.dispatchEvent(new MouseEvent('mousedown', { bubbles: true }));
  return 'ok';
}

export function chooseRole({ menuItems, textOf }: Page, wanted: string[]) {
  const item = menuItems.find((one) => wanted.includes(textOf(one))) ?? menuItems[0];
  if (!item) return 'wait';
  (item.querySelector<HTMLElement>('button, a, div') ?? item).click();
  return 'ok';
}

export interface KeyDialog {
  role: string;
  name: string;
  canGenerate: boolean;
  errors: string[];
}

export function readDialog({ dialog, input, control, all, textOf }: Page) {
  if (!dialog) return 'none';
  let role = '';
  let around = input('roles')?.parentElement;
  for (let level = 0; level < 4 && !role; level++, around = around?.parentElement) role = textOf(around);
  const errors = all('[role="alert"], [class*="rror"]', dialog).map(textOf);
  const read: KeyDialog = {
    role,
    name: input('name')?.value ?? '',
    canGenerate: control('generate', dialog) !== undefined,
    errors: [...new Set(errors.filter((text) => text && text.length < 300))],
  };
  return JSON.stringify(read);
}

export function clickInDialog({ dialog, control }: Page, does: 'generate' | 'download') {
  const button = control(does, dialog);
  button?.click();
  return button ? 'ok' : 'wait';
}

export function clickDownload({ rows, all, textOf, control }: Page, keyName: string) {
  const row = rows.find((one) => textOf(all('td, th', one)[0]) === keyName);
  if (!row) return 'wait';
  const button = control('download', row);
  button?.click();
  return button ? 'ok' : 'missing';
}
