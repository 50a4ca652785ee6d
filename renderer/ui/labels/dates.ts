import { workspaceMessages } from '../../messages/workspace/workspace-messages.ts';
import { currentT, windowLocale } from '../language/locale.ts';

const dayMs = 24 * 60 * 60 * 1000;
const two = (part: number) => String(part).padStart(2, '0');

/** 09:05. */
export function clockTime(time: number | string): string {
  const date = new Date(time);
  return `${two(date.getHours())}:${two(date.getMinutes())}`;
}

/** Takes the largest part first. Indonesian begins with the day: to its readers 3/7 is in July. */
export const joinDate = (...parts: (number | string)[]): string =>
  (windowLocale() === 'id' ? parts.reverse() : parts).join('/');

/** 3/7, or 2025/12/31 outside this year. */
export function shortDate(time: number | string, now = Date.now()): string {
  const date = new Date(time);
  const day = [date.getMonth() + 1, date.getDate()];
  return date.getFullYear() === new Date(now).getFullYear()
    ? joinDate(...day)
    : joinDate(date.getFullYear(), ...day);
}

/** Today 09:05, Yesterday 23:59, 3/7 10:00; empty for what is no time. */
export function dateTimeLabel(time: number | string, now = Date.now()): string {
  const date = new Date(time);
  if (Number.isNaN(date.getTime())) return '';
  const t = currentT(workspaceMessages);
  const isDayOf = (other: number) => date.toDateString() === new Date(other).toDateString();
  const day = isDayOf(now)
    ? t('chat.today')
    : isDayOf(now - dayMs)
      ? t('chat.yesterday')
      : shortDate(time, now);
  return `${day} ${clockTime(time)}`;
}

/** The same behind other words: built today 09:05. */
export const dateTimeInText = (time: number | string): string => dateTimeLabel(time).toLowerCase();

/** 16:05. */
export const minutesAndSeconds = (seconds: number): string =>
  `${Math.floor(seconds / 60)}:${two(seconds % 60)}`;
