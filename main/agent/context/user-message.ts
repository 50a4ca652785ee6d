import { type FilePart, generateText, type ModelMessage, type UserModelMessage } from 'ai';
import { isImageType } from '../../../shared/attachments.ts';
import { cutText } from '../../../shared/text/cut-text.ts';
import { type Model, withoutThinking } from '../../models/model.ts';
import { messageOf } from '../../operations/errors.ts';
import { type Attachment, isImage } from './attachment.ts';

const asFilePart = ({ dataUrl, mediaType }: Attachment): FilePart => ({
  type: 'file',
  data: dataUrl,
  mediaType,
});

/** The model client refuses every other kind, and would do so in each later turn of that history. */
const canBeSent = ({ mediaType }: Attachment) => isImageType(mediaType);

const unseen = '(没有可用的视觉模型,只有文件路径)';

/** For a model that can't see: it would refuse the whole history for one picture in it. */
export function withoutPictures(message: ModelMessage): ModelMessage {
  if (message.role !== 'user' || typeof message.content === 'string') return message;
  const texts = message.content.filter((part) => part.type === 'text');
  if (texts.length === message.content.length) return message;
  return { ...message, content: [...texts, { type: 'text', text: unseen }] };
}

/** Each image in words, in their order; a failure is told in place of its description. */
export function describeImages(
  model: Model,
  attachments: Attachment[],
  signal: AbortSignal,
  system: string,
): Promise<string[]> {
  const describe = (image: Attachment) =>
    generateText({
      model,
      instructions: system,
      messages: [{ role: 'user', content: [{ type: 'text', text: '描述这张图。' }, asFilePart(image)] }],
      maxOutputTokens: 2000,
      providerOptions: withoutThinking,
      abortSignal: signal,
    }).then(
      ({ text }) => text.trim() || '(视觉模型没有返回描述)',
      (error: unknown) => `(描述失败:${cutText(messageOf(error), 120)})`,
    );
  return Promise.all(attachments.filter(isImage).map(describe));
}

export function buildUserMessage(
  text: string,
  attachments: Attachment[],
  seesImages: boolean,
  descriptions?: string[],
): UserModelMessage {
  if (attachments.length === 0) return { role: 'user', content: text };
  const images = attachments.filter(isImage);
  const described = seesImages ? undefined : (descriptions ?? images.map(() => unseen));
  const whole = `${text}\n\n${attachmentsText(attachments, described)}`;
  const shown = seesImages ? images.filter(canBeSent).map(asFilePart) : [];
  return { role: 'user', content: shown.length > 0 ? [{ type: 'text', text: whole }, ...shown] : whole };
}

function attachmentsText(attachments: Attachment[], descriptions?: string[]): string {
  const blocks = [
    imagesText(attachments.filter(isImage), descriptions),
    fileAttachmentsText(attachments.filter((attachment) => !isImage(attachment))),
  ];
  return blocks.filter(Boolean).join('\n\n');
}

function imagesText(images: Attachment[], descriptions?: string[]): string {
  if (images.length === 0) return '';
  const items = images.map(({ path, name }, index) => {
    const description = descriptions?.[index]?.replace(/[\r\n]+/g, ' ');
    return `${index + 1}. ${path}${name ? `(原文件名 ${name})` : ''}${description ? `\n   图片内容:${description}` : ''}`;
  });
  const sight = descriptions
    ? '你看不到图片本身,上面的「图片内容」是视觉模型代为描述的。'
    : '图片已随消息发给你,请直接看图。';
  return `【用户附带了 ${images.length} 张图片】\n${items.join('\n')}\n${sight}这些文件已经在项目目录里:要当素材用(logo、图标、背景、商品图等)就用 run_command 复制到 public/(网站)或 assets/images/(App)再引用;要照着做界面就按图里的布局、文字、配色实现。`;
}

function fileAttachmentsText(files: Attachment[]): string {
  if (files.length === 0) return '';
  const items = files.map(({ path, name, size, note, text }, index) => {
    const weight = size === undefined ? '' : `,${Math.round(size / 1024)} KB`;
    const content = text
      ? `内容:\n\`\`\`\n${text}\n\`\`\``
      : '(内容没有解析成文字;文件已在项目目录里,需要时用 run_command 处理)';
    return `${index + 1}. ${path}(原文件名 ${name || '-'}${weight}${note ? `;${note}` : ''})\n${content}`;
  });
  return `【用户附带了 ${files.length} 个文件】\n${items.join('\n')}\n这些文件已经在项目目录里:要当数据用就按内容建表 / 写进代码;要当素材用就复制到 public/ 或 assets/。`;
}
