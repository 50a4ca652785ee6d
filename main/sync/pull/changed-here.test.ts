import { expect, test } from 'vitest';
import { emptyConversation } from '../../agent/conversation/conversation.ts';
import { newMessage } from '../../agent/conversation/new-message.ts';
import { withSaid } from '../../agent/conversation/with-said.ts';
import { appText } from '../../settings/language.ts';
import { withSaidHere } from './changed-here.ts';

/** Each letter is a question and its answer. */
const chatOf = (letters: string) =>
  withSaid(
    emptyConversation(),
    [...letters].flatMap((letter) => [
      { ...newMessage('user', letter), id: letter },
      { ...newMessage('assistant', letter), id: `to ${letter}` },
    ]),
  );

test.each([
  { what: 'asked on both', copied: 'ab', here: 'abh', there: 'abt', joined: 'abth' },
  {
    what: 'the last copied one deleted here, the first there',
    copied: 'abc',
    here: 'abh',
    there: 'bct',
    joined: 'bth',
  },
  { what: 'cleared here', copied: 'ab', here: '', there: 'abt', joined: 't' },
  { what: 'cleared there', copied: 'ab', here: 'abh', there: '', joined: 'h' },
  {
    what: 'joined before, by a pull that was killed',
    copied: 'abc',
    here: 'bth',
    there: 'bct',
    joined: 'bth',
  },
  { what: 'no copy known', copied: '', here: 'ah', there: 'at', joined: 'ath' },
])('a chat keeps what either computer has said, and nothing that either has deleted: $what', (chats) => {
  const { copied, here, there, joined } = chats;
  const known = chatOf(copied).messages.map(({ id }) => id);
  const { messages, history } = withSaidHere(chatOf(there), chatOf(here), known);
  const twice = [...joined].flatMap((letter) => [letter, letter]);
  expect([messages.map(({ text }) => text), history.map(({ content }) => content)]).toEqual([twice, twice]);
});

test('the agent forgets all rather than remember what was deleted, and says so once', () => {
  // There the history has been summed up since.
  const there = { ...chatOf('abct'), epoch: 1 };
  const { messages, history } = withSaidHere(there, chatOf('a'), ['a', 'to a', 'b', 'to b', 'c', 'to c']);
  const forgotten = appText('chat.deletedMemoryReset');
  expect([messages.map(({ text }) => text), history]).toEqual([['a', 'a', 't', 't', forgotten], []]);
});
