import type { MessageBox } from '../../desktop/windows.ts';
import { appText } from '../settings/language.ts';

/** Asks whether a link that nobody waited for may sign this account in. Only a clear yes counts. */
export async function askForAccount(
  ask: (box: MessageBox) => Promise<number>,
  email: string,
): Promise<boolean> {
  const answer = await ask({
    kind: 'warning',
    text: appText('auth.linkQuestion', { email }),
    detail: appText('auth.linkDetail'),
    buttons: [appText('auth.linkAccept'), appText('auth.linkDecline')],
    preset: 1,
  });
  return answer === 0;
}
