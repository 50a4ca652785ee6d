import { join } from 'node:path';
import { pathExists } from '../../../common/files/walk-files.ts';
import { cutText } from '../../../shared/text/cut-text.ts';
import type { ProjectOrigin, SystemPrompt } from '../../models/markers.ts';
import { readForeignFile } from '../../projects/stack/read-foreign-file.ts';
import { decisionsLimit, readDecisions } from '../context/decisions.ts';
import { type SessionOptions, templateOf } from './session-options.ts';
import type { TurnState } from './turn-state.ts';

/** What the cloud needs to know to write a turn's system prompt. */
export async function systemPrompt(
  opts: SessionOptions,
  { brief, scenario }: Pick<TurnState, 'brief' | 'scenario'>,
  memory: string | undefined,
  today = new Date(),
): Promise<SystemPrompt> {
  const [database = false, source, decisions] = await Promise.all([
    opts.hasDatabase?.(),
    projectOrigin(opts.projectDir),
    readDecisions(opts.projectDir),
  ]);
  return {
    kind: 'system',
    template: templateOf(opts),
    projectName: opts.projectName,
    targets: opts.targets ?? ['pc', 'h5'],
    day: today.toLocaleDateString('sv'), // 2026-03-07
    opts: {
      acceptanceFlows: opts.inspector !== undefined && !opts.game,
      game: opts.game || undefined,
      database,
      ...source,
      liveState: true,
      decisions: cutText(decisions, decisionsLimit) || undefined,
      languages: opts.languages,
      defaultLanguage: opts.defaultLanguage,
      uiLocale: opts.uiLocale?.(),
      webTools: opts.web !== undefined,
      brief: brief.status === 'skipped' ? undefined : brief,
      external: opts.external,
      onlyToPublish: opts.onlyToPublish || undefined,
      scenario: scenario === 'ask' ? scenario : undefined,
      memory,
    },
  };
}

async function projectOrigin(projectDir: string): Promise<ProjectOrigin> {
  const [config, siteCode, hasReport] = await Promise.all([
    readForeignFile(projectDir, 'app.json')
      .then(JSON.parse)
      .catch(() => undefined),
    pathExists(join(projectDir, '_import', 'web')),
    pathExists(join(projectDir, '_import', 'IMPORT.md')),
  ]);
  const extra = config?.expo?.extra;
  if (!siteCode && !extra?.siteUrl) return hasReport ? { importedSource: 'code' } : {};
  const siteStrategy = extra?.siteSourceStrategy === 'native' ? 'native' : 'shell';
  return { importedSource: 'website', siteStrategy, siteCode };
}
