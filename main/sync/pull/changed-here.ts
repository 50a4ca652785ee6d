/** No commit holds the chat and the agent's notes. A pull joins what came with what was changed here since the last copy. */
import type { CopiedChat } from '../../../shared/records/project.ts';
import { withoutExchange } from '../../agent/chat/history-edits.ts';
import type { Conversation } from '../../agent/conversation/conversation.ts';
import { opensExchange } from '../../agent/conversation/remove-exchange.ts';
import { withSaid } from '../../agent/conversation/with-said.ts';
import { readProjectFiles } from '../../archive/collect-files.ts';
import type { ArchiveEntry } from '../../archive/tar-gz.ts';
import { notePaths } from '../archive/guard.ts';

/** The arriving chat without what was deleted here, and behind it what was said here. */
export function withSaidHere(arriving: Conversation, own: Conversation, copied: readonly string[]) {
  const { isStruck, isAdded } = changedHere(copied, idsOf(own), idsOf(arriving));
  const deleted = arriving.messages.filter((message) => isStruck(message.id) && opensExchange(message));
  return withSaid(
    deleted.reduce((chat, { id }) => withoutExchange(chat, id), arriving),
    own.messages.filter(({ id, role }) => role !== 'system' && isAdded(id)),
  );
}

const idsOf = ({ messages }: Conversation) => messages.map(({ id }) => id);

/** The arriving files of the chat, the agent's notes among them with what was changed in them here. */
export async function withNotedHere(
  dir: string,
  arriving: readonly ArchiveEntry[],
  copied: CopiedChat['notes'],
): Promise<ArchiveEntry[]> {
  const textOf = (file: ArchiveEntry) => new TextDecoder().decode(file.content);
  const own = new Map((await readProjectFiles(dir, notePaths)).map((file) => [file.path, textOf(file)]));
  return arriving.map((file) => {
    const here = own.get(file.path);
    if (here === undefined) return file;
    const note = joinedNote(file.path, { before: copied[file.path] ?? '', here, there: textOf(file) });
    return { ...file, content: Buffer.from(note) };
  });
}

/** Where both have changed a list, it has the lines that either has added, and none that either has struck out. */
function joinedNote(path: string, { before, here, there }: Record<'before' | 'here' | 'there', string>) {
  if (there === before) return here;
  if (here === before || here === there || !path.endsWith('.md')) return there;
  const linesOf = (text: string) => text.trimEnd().split('\n');
  const { isStruck, isAdded } = changedHere(linesOf(before), linesOf(here), linesOf(there));
  const stays = linesOf(there).filter((line) => !isStruck(line));
  return `${[...stays, ...linesOf(here).filter(isAdded)].join('\n')}\n`;
}

/** What a list here has had struck out since the last copy, and what it alone has been given. */
function changedHere(copied: readonly string[], here: readonly string[], there: readonly string[]) {
  const [known, own, came] = [new Set(copied), new Set(here), new Set(there)];
  return {
    isStruck: (one: string) => known.has(one) && !own.has(one),
    isAdded: (one: string) => !known.has(one) && !came.has(one),
  };
}
