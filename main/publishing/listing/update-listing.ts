import type { ListingFields } from '../../agent/tools/options.ts';
import type { PublishContext } from '../publish-context.ts';
import { editReleaseDraft, type StoreApp } from './edit-release-draft.ts';

/** In the order in which the agent is told of them. */
const labels = [
  ['description', '描述'],
  ['promotionalText', '推广文本(简短说明)'],
  ['whatsNew', '此版本的新增内容'],
  ['reviewNotes', '给审核员的说明'],
  ['subtitle', '副标题'],
  ['keywords', '关键词'],
] as const;

/** Those that were given, trimmed. */
const given = (fields: Record<string, string | undefined>): Record<string, string> =>
  Object.fromEntries(
    Object.entries(fields).flatMap(([name, text]) => (typeof text === 'string' ? [[name, text.trim()]] : [])),
  );
const hasAny = (fields: object) => Object.keys(fields).length > 0;

/** Saves the agent's edit of the store listing, and answers what the agent reads. */
export async function updateListingFields(
  parts: Pick<PublishContext, 'cloud' | 'listingSaved'>,
  app: StoreApp,
  edit: ListingFields,
): Promise<string> {
  const changed = labels.filter(([name]) => typeof edit[name] === 'string').map(([, label]) => label);
  if (changed.length === 0) throw new Error('没有要改的字段。');
  const { description, promotionalText, whatsNew, reviewNotes, subtitle, keywords } = edit;
  const listing = given({ description, shortDescription: promotionalText, whatsNew });
  const content = given({ reviewInstructions: reviewNotes });
  const extras = given({ subtitle, keywords });

  if (hasAny(listing) || hasAny(content)) {
    await editReleaseDraft(parts, app, { listing, content });
  }
  if (hasAny(extras)) {
    const { appstore } = await parts.cloud.appStoreState(app.appId);
    await parts.cloud.appStoreSave(app.appId, { ...appstore.extras, ...extras });
    parts.listingSaved({ projectId: app.projectId });
  }
  return `已改好并保存到上架草稿:${changed.join('、')}。还没交给苹果:告诉用户改了什么,改完代码(如有)后在「正式上架」点「重新提交审核」才会带上。截图、图标要换时让用户在「商店资料」里换。`;
}
