import type { OutsideEdits } from './outside-edits.ts';

const shownFiles = 30;

/** Tells the agent to read these files again and to leave the changes alone. */
export function outsideEditsNote({ files, sha }: OutsideEdits): string {
  const lines = files.slice(0, shownFiles).map((path) => `- ${path}`);
  if (files.length > shownFiles) lines.push(`- …另外 ${files.length - shownFiles} 个`);
  return `上一轮之后,下面这些文件在澄舟之外被改过(用户自己或其他工具改的,已单独存为版本 ${sha.slice(0, 7)})。改这些文件前先重新读最新内容,不要按你记忆里的旧版本覆盖;用户没要求时不要撤销这些改动:
${lines.join('\n')}`;
}
