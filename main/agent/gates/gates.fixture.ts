import { MockLanguageModelV4 } from 'ai/test';
import { afterAll, onTestFinished, vi } from 'vitest';
import type { VerifyStep } from '../../../shared/records/session-event.ts';
import { createGit } from '../../git/git.ts';
import { type QualitySettings, setQualitySettings } from '../../models/quality-settings.ts';
import { writeFiles } from '../../projects/projects.fixture.ts';
import { folderWith, previewThatStarts } from '../tools/tools.fixture.ts';
import { turnPlans } from '../turn/plans.ts';
import type { QualityContext } from './quality-context.ts';
import { TurnClock } from './turn-clock.ts';

export const git = createGit({ noteForAgent: () => {} });
afterAll(() => git.stop());

export function useSettings(settings: QualitySettings): void {
  setQualitySettings(settings);
  onTestFinished(() => setQualitySettings({}));
}

/** A model that answers this text, fails with this error, or never answers. */
export const modelThatAnswers = (answer?: string | Error) =>
  new MockLanguageModelV4({
    async doGenerate() {
      if (answer === undefined) return new Promise<never>(() => {});
      if (answer instanceof Error) throw answer;
      return {
        content: [{ type: 'text', text: answer }],
        finishReason: { unified: 'stop', raw: 'stop' },
        usage: {
          inputTokens: { total: 10, noCache: 6, cacheRead: 4, cacheWrite: 0 },
          outputTokens: { total: 2, text: 2, reasoning: 0 },
        },
        warnings: [],
      };
    },
  });

/** For tests: the checks of a turn that has written these files into a real repository. */
export async function turnThatWrote(files: Record<string, string>, changes: Partial<QualityContext> = {}) {
  const projectDir = await folderWith({ 'README.md': 'A product' });
  await git.initRepo(projectDir);
  await git.commitAll(projectDir, 'start');
  await writeFiles(projectDir, files);
  const stop = new AbortController();
  const verified: VerifyStep[] = [];
  const repair = vi.fn<QualityContext['repair']>(changes.repair ?? (async () => true));
  const context: QualityContext = {
    projectDir,
    template: 'web-next',
    git,
    turnId: 'turn',
    request: 'a shop',
    plan: turnPlans.change,
    failed: [],
    model: modelThatAnswers('{}'),
    reviewSystem: 'review',
    usage: { input: 0, output: 0, cached: 0 },
    signal: stop.signal,
    emit: (event) => event.type === 'verify' && verified.push(event),
    clock: new TurnClock(),
    typecheck: async () => ({ ok: true, output: '' }),
    maxAttempts: 2,
    deadline: Number.POSITIVE_INFINITY,
    preview: previewThatStarts('ready'),
    mobile: false,
    game: false,
    crawl: async () => ({ pages: 1, output: '', clicks: 0 }),
    ...changes,
    repair,
  };
  /** Such as `tests 0 failed`. */
  const events = () =>
    verified.map(({ kind = 'typecheck', attempt, ok }) => `${kind} ${attempt} ${ok ? 'ok' : 'failed'}`);
  return { context, stop, repair, events };
}
