import { expect, test } from 'vitest';
import type { Said } from '../../../shared/records/chat-message.ts';
import type { ProductMessage } from '../state/chat.ts';
import { pulledSince } from './pulled-since.ts';

const pulled = (id: string, n: number, files: Said, endpointId?: string): ProductMessage => ({
  ...{ id, role: 'system', text: '', createdAt: '', endpointId },
  said: { key: 'git.pulled', params: { n, files } },
});
const comma = { key: 'oversize.listSep' };

test('names what has come from the repository after a reply, and says where the notes name only some', () => {
  const messages: ProductMessage[] = [
    pulled('before', 1, ['old.txt', '']),
    { id: 'reply', role: 'assistant', text: 'Done.', createdAt: '' },
    pulled('first', 2, ['a.txt', comma, 'b.txt', '']),
    pulled('other side', 1, ['app.txt', ''], 'app'),
    pulled('again', 1, ['a.txt', '']),
  ];
  expect(pulledSince(messages, 'reply', 'site')).toBe('a.txt, b.txt');
  const more = pulled('more', 9, ['c.txt', { key: 'git.andMore', params: { n: 8 } }]);
  expect(pulledSince([...messages, more], 'again', 'site')).toBe('c.txt …');
});
