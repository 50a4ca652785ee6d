import type { MessageBox } from '../../desktop/windows.ts';
import { appText } from '../settings/language.ts';

/** Asks whether a version that was made elsewhere may leave the web. Without a window nobody can say yes. */
export async function askToReplace(ask: (box: MessageBox) => Promise<number>): Promise<boolean> {
  const answer = await ask({
    kind: 'warning',
    text: appText('publish.replaceQuestion'),
    detail: appText('publish.replaceDetail'),
    buttons: [appText('publish.replaceAccept'), appText('publish.replaceDecline')],
    preset: 1,
  }).catch(() => undefined);
  return answer === 0;
}
