import type { Translate } from '../../../shared/messages/translate.ts';
import { joinDate } from '../../ui/labels/dates.ts';

type TimeKey = `time.${'justNow' | 'minutesAgo' | 'hoursAgo' | 'yesterday' | 'daysAgo'}`;

/** "5 min ago", "yesterday"; from thirty days on, month and day. */
export function relativeTime(time: string | number, t: Translate<TimeKey>, now = Date.now()): string {
  const date = new Date(time);
  const minutes = Math.floor((now - date.getTime()) / 60_000);
  const hours = Math.floor(minutes / 60);
  const days = Math.floor(hours / 24);
  if (Number.isNaN(minutes)) return '';
  if (minutes < 1) return t('time.justNow');
  if (minutes < 60) return t('time.minutesAgo', { n: minutes });
  if (hours < 24) return t('time.hoursAgo', { n: hours });
  if (days === 1) return t('time.yesterday');
  if (days < 30) return t('time.daysAgo', { n: days });
  return joinDate(date.getMonth() + 1, date.getDate());
}
