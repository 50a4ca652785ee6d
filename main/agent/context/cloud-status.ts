import { placeMessages } from '../../../shared/messages/places/place-messages.ts';
import { websiteStanding } from '../../../shared/release/website-standing.ts';

/** Whether a project is online, as far as the cloud knows. */
export interface CloudStatus {
  loggedIn: boolean;
  publishedUrl: string | null;
  publishedAt: string | null;
  /** Only when a deployment was looked up. */
  changedSincePublish?: boolean;
  /** An app without a server of its own: it has no address, however many people use it. */
  onlyInStores?: boolean;
  /** It went live from this computer in another account. */
  liveElsewhere?: boolean;
}

export function cloudStatusLine({
  loggedIn,
  publishedUrl,
  publishedAt,
  changedSincePublish,
  onlyInStores,
  liveElsewhere,
}: CloudStatus): string {
  if (!loggedIn) return '线上:用户还没登录澄舟账号,不知道是否上线过(要上线先在左下角登录)';
  if (!publishedUrl && onlyInStores)
    return '线上:这个 App 没有网址,用户从应用商店下载;上架到哪一步了,用 release_status 查';
  const isOnline = Boolean(publishedUrl);
  const isChanged = changedSincePublish;
  const standing = websiteStanding({ isOnline, isChanged, isElsewhere: liveElsewhere });
  if (standing === 'draft') return '线上:还没有上线过,外部访客访问不到';
  if (standing === 'elsewhere')
    return '线上:已在另一个账号上线,要更新就登录那个账号;在当前账号上线会另有一个新网址';
  const time = publishedAt && new Date(publishedAt).toLocaleString('zh-CN', { hour12: false });
  const code =
    standing === 'changed'
      ? `上线之后代码又有改动,线上还是旧版(提醒用户改完再点一次「${placeMessages.zh['golive.button']}」)`
      : '本地代码与线上一致';
  return `线上:已上线,地址 ${publishedUrl}${time ? `,最近一次上线于 ${time}` : ''};${code}`;
}
