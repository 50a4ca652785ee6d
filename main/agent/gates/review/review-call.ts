import { generateText } from 'ai';
import { z } from 'zod';
import type { TokenUsage } from '../../../../shared/records/chat-message.ts';
import { cutText } from '../../../../shared/text/cut-text.ts';
import type { Model } from '../../../models/model.ts';
import { parseModelJson } from '../../../models/parse-model-json.ts';
import type { ReviewIssue } from '../results.ts';

const maxIssues = 5;

const answerSchema = z.object({ issues: z.array(z.unknown()) });
const issueSchema = z.object({
  file: z.string().catch(''),
  problem: z.string().regex(/\S/),
  fix: z.string().catch(''),
});

export async function callReviewModel(
  model: Model,
  system: string,
  request: string,
  diff: string,
  signal: AbortSignal,
): Promise<{ issues?: ReviewIssue[]; usage: TokenUsage }> {
  const { text, usage } = await generateText({
    model,
    instructions: system,
    prompt: `用户这一轮的需求:\n${cutText(request, 2000)}\n\n这一轮的改动(+ 新增 / - 删除):\n${diff}`,
    maxRetries: 0,
    abortSignal: signal,
    providerOptions: { deepseek: { reasoningEffort: 'low' } },
  });
  return {
    issues: issuesIn(text),
    usage: {
      input: usage.inputTokens ?? 0,
      output: usage.outputTokens ?? 0,
      cached: usage.inputTokenDetails.cacheReadTokens ?? 0,
    },
  };
}

/** Models like to put words or a code fence around their JSON. An answer without any is no review. */
function issuesIn(answer: string): ReviewIssue[] | undefined {
  try {
    const { issues } = answerSchema.parse(parseModelJson(answer));
    return issues.flatMap((entry) => issueSchema.safeParse(entry).data ?? []).slice(0, maxIssues);
  } catch {
    return undefined;
  }
}
