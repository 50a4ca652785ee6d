import type { FixRequest } from '../../../../../shared/records/publishing/publish-board.ts';
import type { RejectionClass } from './classify-rejection.ts';
import { asksForReviewNotes, type Rejection } from './rejection-text.ts';

/** What the agent is told. It answers in the person's language, whatever it is asked in. */
export function rejectionFixRequest(
  rejection: Rejection | undefined,
  classes: readonly RejectionClass[],
  title: string,
): FixRequest {
  const way = asksForReviewNotes(rejection) ? byNotes : byReply;
  const howTo = [
    '先用用户的语言、大白话说清:苹果不满意什么、要改商店资料还是改 App、要不要重新打包、要不要回复苹果。然后按下面能做的直接做，不要只给建议:',
    '- 商店资料文字的问题(描述、推广文本、副标题、关键词、给审核员的说明):用 update_store_listing 直接改好;截图和图标改不了，告诉用户去「商店资料」换哪几张、换成什么样。',
    '- App 功能 / 代码的问题(闪退、功能不完整、缺「通过 Apple 登录」、缺删除账号、内购等):直接改代码，改完澄舟会自动打新包。',
    way.information,
    '- 要在苹果网页补设置的(年龄分级、出口合规、App 隐私等):告诉用户具体去哪一页、点什么。',
    way.documents,
    '不要自己提交审核;做完告诉用户回到「正式上架」照清单检查，再点「重新提交审核」。',
  ];
  if (classes.length > 0) howTo.push(`澄舟按条款初步判断:${classes.join(' / ')}(仅供参考，以苹果原文为准)。`);
  return {
    id: 'ios.rejection',
    title,
    detail: rejection ? quoted(rejection) : unread,
    howTo: howTo.join('\n'),
  };
}

function quoted({ reasons, text }: Rejection): string {
  const lines = reasons.map(
    ({ section, description }) => `- ${section}${description && ` · ${description}`}`,
  );
  return ['苹果写的审核意见(原文):', ...lines, ...(lines.length > 0 ? [''] : []), text].join('\n');
}

const unread =
  '苹果没通过审核，但没读到苹果写的原文。先调用 release_status 看状态，再请用户把 App Store Connect 审核消息里的原文贴给你。';

const byNotes = {
  information:
    '- 苹果要求把信息写进「App 审核信息」的备注(Notes)再重新提交：不要让用户回消息。按苹果编号列出的每一项，用 update_store_listing 把英文说明写进给审核员的说明(reviewInstructions),一项一段、照苹果的编号;录屏只能用户自己用真 iPhone 录，备注里写「录屏已附在 App 审核信息附件里」。',
  documents:
    '- 苹果要录屏时，录屏步骤写到 docs/ios-review-recording-script.md,并告诉用户录好后在「正式上架」清单里点「上传录屏」。',
};

const byReply = {
  information:
    '- 苹果只是要补充信息或测试账号:起草一段英文回复，让用户在苹果审核消息里回复;缺审核员测试账号就提醒在「商店资料」里填好，并用 update_store_listing 把说明写进给审核员的说明。',
  documents:
    '- 要回复苹果时，英文回复全文写到项目里的 docs/ios-review-reply.md(上架面板会直接显示并给「复制」);苹果要录屏时，录屏步骤写到 docs/ios-review-recording-script.md,并告诉用户录好后在「正式上架」清单里点「上传录屏」,澄舟会直接传到苹果的 App 审核信息附件。',
};
