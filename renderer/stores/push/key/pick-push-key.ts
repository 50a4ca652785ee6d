import type { PushKeyState } from '../../../../shared/records/publishing/push-key.ts';
import { pushKeyMessages } from '../../../messages/push-key/push-key-messages.ts';
import { velmora } from '../../../ui/bridge.ts';
import { UserError } from '../../../ui/errors/friendly-error.ts';
import { currentT } from '../../../ui/language/locale.ts';

/** Asks for the key's file. A dialog that was closed answers the state as it was. */
export async function pickPushKey(projectId: string, teamId: string): Promise<PushKeyState> {
  const answer = await velmora.iosPushPick(projectId, teamId);
  if ('state' in answer) return answer.state;
  throw new UserError(currentT(pushKeyMessages)(answer.error));
}
