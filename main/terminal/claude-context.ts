import { pathExists } from '../../common/files/walk-files.ts';
import type { ProductBrief } from '../../shared/records/product-brief.ts';
import type { ProjectRecord } from '../../shared/records/project.ts';
import { cutText } from '../../shared/text/cut-text.ts';
import { readBrief } from '../agent/brief.ts';
import { claudeUiGuide } from './ui-guide.ts';

/** What the terminal agent is told about a project. */
export interface ClaudeContext {
  what: string;
  brief?: string;
  /** The website that the app was made from; `dir` only when its code is on this computer. */
  web?: { name: string; url?: string; dir?: string };
  repo?: string;
  ui: string;
}

export type FindProject = (id: string) => Promise<ProjectRecord | undefined>;

export async function claudeProjectContext(record: ProjectRecord, find: FindProject): Promise<ClaudeContext> {
  return {
    what: whatItIs(record),
    brief: briefLine(await readBrief(record.dir)),
    web: await websiteOf(record, find),
    repo: record.git?.url,
    ui: claudeUiGuide(record.kind === 'mobile' ? 'app' : 'web'),
  };
}

function whatItIs({ mode, kind, template, external }: ProjectRecord): string {
  const what = mode === 'game' ? 'a mini game' : kind === 'mobile' ? 'a mobile app' : 'a website';
  const stacks = {
    'mobile-expo': 'Expo / React Native',
    'web-next': 'Next.js',
    external: external?.framework,
  };
  return `${what} (${stacks[template] ?? template})`;
}

/** The file is the project's, so any part of it may be missing. */
function briefLine(brief: ProductBrief | undefined): string | undefined {
  if (!brief || !('job' in brief)) return undefined;
  const { audience, job, flow, mustHave } = brief;
  const items = Array.isArray(mustHave) ? mustHave.join('; ') : '';
  const parts = [
    audience && `for ${audience}`,
    job && `job: ${job}`,
    flow && `main flow: ${flow}`,
    items && `must have: ${items}`,
  ];
  return cutText(parts.filter(Boolean).join(' | '), 1200) || undefined;
}

async function websiteOf({ source }: ProjectRecord, find: FindProject): Promise<ClaudeContext['web']> {
  if (source?.kind === 'site') return { name: source.siteUrl, url: source.siteUrl };
  if (source?.kind !== 'web') return undefined;
  const dir = (await find(source.projectId))?.dir;
  return {
    name: source.projectName,
    url: source.siteUrl || undefined,
    dir: dir && (await pathExists(dir)) ? dir : undefined,
  };
}

export function claudeProjectPrompt(name: string, { what, brief, web, repo, ui }: ClaudeContext): string {
  const sentences = [
    `This folder is "${name}", a project built with Tova (澄舟), a desktop app builder; the user may also edit it inside Tova.`,
    `What it is: ${what}.`,
    brief && `Its product brief, written in Tova: ${brief}.`,
    web && `It was made from the website "${web.name}"${web.url ? ` (live at ${web.url})` : ''}.`,
    web?.dir &&
      `The website's source code is at ${web.dir}: read it when comparing the app with the website, and edit nothing there.`,
    repo && `Its linked git repository is ${repo}.`,
    'Read AGENTS.md first if it exists (project conventions and installed kits).',
    'Edit files here directly; never publish or deploy: the user previews and publishes from Tova.',
    `When the user asks how to put changes live or where a button is, point to Tova with the exact button names of its real interface:${ui}`,
    'Never touch the .velmora/ folder; reply in the language the user writes in.',
  ];
  return sentences.filter(Boolean).join(' ');
}
