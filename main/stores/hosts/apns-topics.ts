import type { Variables } from '../../../common/formats/env-text.ts';
import { messageOf } from '../../operations/errors.ts';
import { listed, pushText } from '../push/messages/push-messages.ts';

/** Prefixes under which one backend has kept the same variables. */
const topicPrefixAliases = [['ORVI_APP_', 'DRENNEL_']];

const isTopicName = (name: string) => /(^|_)APNS_TOPIC$/.test(name);

function aliasNames(name: string): string[] {
  const others = topicPrefixAliases.flatMap((group) => {
    const own = group.find((prefix) => name.startsWith(prefix));
    return own ? group.map((prefix) => prefix + name.slice(own.length)) : [];
  });
  return [...new Set([name, ...others])];
}

/** Each new topic comes first, and those of the backend stay behind it. */
export function mergeApnsTopics(variables: Variables, current: Variables): Variables {
  const merged = (name: string, value: string) => {
    const topics = [value, ...aliasNames(name).map((alias) => current[alias] ?? '')].join(',').split(',');
    return [...new Set(topics.map((topic) => topic.trim()).filter(Boolean))].join(',') || value;
  };
  return Object.fromEntries(
    Object.entries(variables).map(([name, value]) => [name, isTopicName(name) ? merged(name, value) : value]),
  );
}

/** What to write. Fails when the backend's topics can't be read: phones with an older app would get no more pushes. */
export async function withCurrentTopics(
  variables: Variables,
  label: string,
  read: (names: string[]) => Promise<Variables>,
): Promise<Variables> {
  const names = Object.keys(variables).filter(isTopicName);
  if (names.length === 0) return variables;
  const current = await read(names.flatMap(aliasNames)).catch((cause: unknown) => {
    const said = pushText('host.topicsUnread', { label, names: listed(names), cause: messageOf(cause) });
    throw new Error(said, { cause });
  });
  return mergeApnsTopics(variables, current);
}
