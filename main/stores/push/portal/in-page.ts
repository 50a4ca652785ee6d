// Each of these runs in a page of the portal, and may use nothing from outside itself.

export function showBanner(text: string): void {
  // An existing banner is used again, since the polls ask repeatedly and would otherwise pile them
  // up.
  const banner = document.getElementById('tova-banner') ?? document.createElement('div');
  banner.id = 'tova-banner';
  banner.textContent = text;
  // It lies over the menu of teams, so clicks go through it.
  banner.style.cssText =
    'position:fixed;inset:0 0 auto;z-index:2147483647;padding:8px 16px;background:#c2410c;color:#fff;font:bold 14px system-ui,sans-serif;text-align:center;pointer-events:none';
  document.body.append(banner);
}

/**
 * Answers `wait` until the page is complete and names a team, then `TEAM ` and the id at the end
 * of the name: `Other - OTHERTEAM1` gives `TEAM OTHERTEAM1`. A name without such an ending gives
 * `TEAM ` alone.
 */
export function teamProbe(): string {
  const name = document.querySelector('.team-name');
  if (document.readyState !== 'complete' || !name) return 'wait';
  return `TEAM ${/[A-Z0-9]{10}$/.exec(name.textContent.trim())?.[0] ?? ''}`;
}

/** The page's team and the ids of its push keys, as JSON. */
export function keysListProbe(): string {
  if (document.readyState !== 'complete') return 'wait';
  const text = document.body.innerText;
  const name = document.querySelector('.team-name');
  // The words for signing in may also stand on a normal page, so they count only when neither the
  // key table nor a team name is there.
  if (/sign in|登录/i.test(text) && !text.includes('KEY ID') && !name) return 'LOGIN';
  // A complete document may still be empty while its scripts fetch the content. Without this, a
  // list not yet drawn would pass for a team without keys.
  if (!/Create a key|KEY ID/.test(text)) return 'wait';
  // Rows are known by a cell that tells the key's scope, which leaves out headings and other
  // tables. The first cell must then have the form of a key id.
  const ids = [...document.querySelectorAll('tr, [role=row]')]
    .map((row) => [...row.querySelectorAll('td, [role=cell]')].map((cell) => cell.textContent.trim()))
    .filter((cells) => cells.some((cell) => /Team Scoped|Topic Specific/i.test(cell)))
    .map(([first = '']) => first)
    .filter((id) => /^[A-Z0-9]{10}$/.test(id));
  return JSON.stringify({ team: /[A-Z0-9]{10}$/.exec(name?.textContent.trim() ?? '')?.[0] ?? null, ids });
}

export function buttonReading(text: string): HTMLButtonElement | undefined {
  return [...document.querySelectorAll('button')].find((button) => button.textContent.trim() === text);
}

/** Past the setter that the page's framework has put on the element, so that it notices the change. */
export function setValue(field: HTMLInputElement | HTMLSelectElement, value: string): void {
  Object.getOwnPropertyDescriptor(Object.getPrototypeOf(field), 'value')?.set?.call(field, value);
  // The events bubble, so listeners higher up in the page hear them as well.
  for (const kind of ['input', 'change']) field.dispatchEvent(new Event(kind, { bubbles: true }));
}

/**
 * Fills in the first form and opens the configuration of the push service. The helpers come in as
 * arguments because only this function's source reaches the page, without its imports.
 */
export function nameKey(
  said: { formChanged: string; noConfigure: string },
  set: typeof setValue,
  button: typeof buttonReading,
): string {
  const name = document.querySelector<HTMLInputElement>('#name');
  if (document.readyState !== 'complete' || !name) return 'wait';
  // The checkbox is found through its label's text: first by the label's `for`, else beside it in
  // the same parent.
  const label = [...document.querySelectorAll('label')].find((one) =>
    one.textContent.includes('Apple Push Notifications service'),
  );
  const box =
    label &&
    (document.getElementById(label.htmlFor) ?? label.parentElement?.querySelector('[type=checkbox]'));
  if (!(box instanceof HTMLInputElement)) return `ERR ${said.formChanged}`;
  set(name, 'Tova Push');
  // A click toggles, so a box that is already checked must be left alone.
  if (!box.checked) box.click();
  const configure = button('Configure');
  configure?.click();
  return configure ? 'ok' : `ERR ${said.noConfigure}`;
}

export function configureKey(
  said: { noEnvironment: string; notTeamScoped: string },
  set: typeof setValue,
): string {
  const environment = document.querySelector<HTMLSelectElement>('select#environment-select');
  const save = document.getElementById('action-save');
  // The dialog's fields appear some time after the click on `Configure`; until then nothing is
  // touched.
  if (!environment || !save) return 'wait';
  const both = [...environment.options].find(({ text }) => text.includes('Sandbox & Production'));
  if (!both) return `ERR ${said.noEnvironment}`;
  set(environment, both.value);
  const restriction = document.querySelector<HTMLSelectElement>('select#restriction-select');
  // A missing restriction field is accepted. One that shows another choice than the team's scope
  // stops here, before anything is saved.
  if (restriction && !restriction.selectedOptions[0]?.text.includes('Team Scoped'))
    return `ERR ${said.notTeamScoped}`;
  save.click();
  return 'ok';
}

export function goOn(reading: string): string {
  const button = document.getElementById('action-save');
  // The button has the same id from step to step, so its text tells which step is showing. While
  // the page still reads `Continue`, the step for `Register` waits and doesn't click twice.
  if (button?.textContent.trim() !== reading) return 'wait';
  button.click();
  return 'ok';
}

export function downloadKey(button: typeof buttonReading): string {
  const keyId = /Key ID:\s*([A-Z0-9]{10})/.exec(document.body.innerText)?.[1];
  const download = button('Download');
  // The id and the button must both be there before the click: any answer but `wait` ends the
  // polling, so the download is started once and its id is known.
  if (!keyId || !download) return 'wait';
  download.click();
  return `OK ${keyId}`;
}
