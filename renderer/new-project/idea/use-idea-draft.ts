import { useState } from 'react';
import { gameMessages } from '../../messages/game/game-messages.ts';
import { currentT } from '../../ui/language/locale.ts';
import { useStore } from '../../ui/store.ts';
import { changeOutbox, outbox } from '../../workspace/state/outbox.ts';
import type { GameGenre } from './examples.ts';

export interface IdeaDraft {
  text: string;
  setText(text: string): void;
  files: readonly File[];
  setFiles(files: readonly File[]): void;
  /** A product was made of it. */
  forget(): void;
}

/**
 * An idea waits in the outbox, like all that is typed and not yet sent: it outlives its box and a restart. A genre's
 * box begins with an idea of its own, and leaves the person's alone.
 */
export function useIdeaDraft(genre?: GameGenre): IdeaDraft {
  const id = genre ? `new-${genre}` : 'new';
  const kept = useStore(outbox, (all) => all[id]);
  const [offered, setOffered] = useState(() => genre && currentT(gameMessages)(`game.genreIdea.${genre}`));
  const setText = (draft: string) => {
    setOffered(undefined);
    changeOutbox(id, { draft });
  };
  return {
    text: kept?.draft || offered || '',
    setText,
    files: kept?.ideaFiles ?? [],
    setFiles: (ideaFiles) => changeOutbox(id, { ideaFiles }),
    forget: () => changeOutbox(id, { draft: '', ideaFiles: undefined }),
  };
}
