import { keepPress } from './controls/input/keep-press.ts';
import { keepWriting } from './controls/input/keep-writing.ts';
import { watchErrors } from './errors/report-errors.ts';
import { applyDocumentLang } from './language/locale.ts';
import { installRovingKeys } from './menus/roving.ts';
import { applyFontSize, applyTheme, watchSystemTheme } from './theme/theme.ts';

/** `mac`, `win` or `other`, for the few rules that differ between systems. */
function platformName(platform: string): 'mac' | 'win' | 'other' {
  if (/mac/i.test(platform)) return 'mac';
  return /win/i.test(platform) ? 'win' : 'other';
}

/** A file dropped beside a drop zone must not make the window open it. */
function ignoreStrayDrops(): void {
  for (const type of ['dragover', 'drop']) window.addEventListener(type, (event) => event.preventDefault());
}

/** Everything a page needs before it draws for the first time. */
export function startPage(): void {
  ignoreStrayDrops();
  applyTheme();
  applyFontSize();
  watchSystemTheme();
  applyDocumentLang();
  watchErrors();
  installRovingKeys();
  keepWriting();
  keepPress();
  document.documentElement.dataset.platform = platformName(navigator.platform);
}
