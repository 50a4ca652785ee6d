import { chat } from '../../../shared/bridge/areas/chat.ts';
import type { AuthSession } from '../../account/session.ts';
import type { CloudClient } from '../../cloud/client.ts';
import type { RegisterHandler } from '../../operations/registry.ts';
import { localUser, PersonalMemory } from './personal-memory.ts';

export interface PersonalMemoryOperations {
  handle: RegisterHandler;
  folder: string;
  version: string;
  session: Pick<AuthSession, 'state' | 'onChange'>;
  cloud: Pick<CloudClient, 'fetchMemory' | 'putMemory'>;
}

/** Opens the personal memory, lets it follow whoever signs in, and offers it to the window. */
export function registerPersonalMemoryIpc(parts: PersonalMemoryOperations): PersonalMemory {
  const { handle, folder, version, session, cloud } = parts;
  const who = () => session.state().user?.id || localUser;
  const memory = new PersonalMemory({
    folder,
    who,
    cloud: { fetchMemory: () => cloud.fetchMemory(version), putMemory: cloud.putMemory },
  });

  let followed = localUser;
  const follow = () => {
    if (who() === followed) return;
    followed = who();
    void memory.refresh();
  };
  follow();
  session.onChange(follow);

  handle(chat.personalMemory, async (_page, markdown) =>
    typeof markdown === 'string' ? memory.set(markdown) : { markdown: await memory.load(), dropped: [] },
  );
  return memory;
}
