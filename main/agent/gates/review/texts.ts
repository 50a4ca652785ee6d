import type { ReviewIssue } from '../results.ts';

const numbered = (issues: ReviewIssue[], advice: (fix: string) => string) =>
  issues
    .map(({ file, problem, fix }, index) => `${index + 1}. ${file}:${problem}${fix && advice(fix)}`)
    .join('\n');

export const reviewRepairSection = (issues: ReviewIssue[]): string =>
  [
    '【澄舟代码审查】另一位审查员看了这一轮的改动,挑出下面几处。逐条判断:确实是问题就修;你认为不是问题的,用一句话说明理由。不要借机改别的:',
    numbered(issues, (fix) => `\n   建议:${fix}`),
  ].join('\n');

/** What the model reads in its next turn about a review that ended after its answer. */
export const backgroundReviewNote = (issues: ReviewIssue[]): string =>
  [
    `【澄舟后台代码审查】上一轮交付后,另一位审查员又看了一遍改动,挑出 ${issues.length} 处可以改进(已告诉用户,等用户决定要不要修):`,
    numbered(issues, (fix) => `(建议:${fix})`),
    '用户说要修时逐条判断:确实是问题就修;认为不是问题的,用一句话说明理由。不要借机改别的。',
  ].join('\n');
