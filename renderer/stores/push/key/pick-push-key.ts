import type { PushKeyState } from '../../../../shared/records/publishing/push-key.ts';
import { velmora } from '../../../common/bridge.ts';
import { UserError } from '../../../common/errors/friendly-error.ts';
import { currentT } from '../../../common/language/locale.ts';
import { pushKeyMessages } from '../../../messages/push-key/push-key-messages.ts';

/** Asks for the key's file. A dialog that was closed answers the state as it was. */
export async function pickPushKey(projectId: string, teamId: string): Promise<PushKeyState> {
  const answer = await velmora.iosPushPick(projectId, teamId);
  if ('state' in answer) return answer.state;
  throw new UserError(currentT(pushKeyMessages)(answer.error));
}
