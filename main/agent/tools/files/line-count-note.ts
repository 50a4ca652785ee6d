import { isListLike } from '../../gates/checkable-files.ts';
import { lineCount, maxFileLines } from '../../gates/code/limits.ts';

const code = /\.(tsx?|jsx?|mjs|cjs|vue|svelte)$/i;

/** What is said about a written file where the hygiene gate can't look at it. */
export function lineCountNote(path: string, text: string): string {
  const lines = lineCount(text);
  if (lines <= maxFileLines || !code.test(path) || isListLike(path)) return '';
  return `\n注意:${path} 现在有 ${lines} 行,超过代码规范的 300 行上限。本轮结束前按职责拆成几个文件(区块组件 / lib 函数),行为保持不变。`;
}
