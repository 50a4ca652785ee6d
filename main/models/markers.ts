import type { Locale } from '../../shared/messages/languages.ts';
import type { ProductBrief } from '../../shared/records/product-brief.ts';
import type { ExternalWebInfo } from '../../shared/records/product-code.ts';
import type { ProjectRecord, SiteStrategy, WebFormat } from '../../shared/records/project.ts';
import type { TurnScenario } from '../../shared/records/session-event.ts';
import { AppError } from '../operations/errors.ts';

/** The application holds no prompt: it names one, and the cloud's model route puts in the words. */
export type PromptParams =
  | SystemPrompt
  | { kind: 'compact' | 'describe' | 'review' }
  | { kind: 'hint'; scenario: TurnScenario }
  | { kind: 'route'; webName: string; appName: string }
  | { kind: 'release-copy' | 'folder-scan'; language: string }
  | { kind: 'release-shorten'; field: string; language: string; max: number }
  | { kind: 'release-relang'; language: string; max: number }
  | { kind: 'release-choices'; field: string; language: string }
  | { kind: 'privacy-draft'; appName: string; email: string; language: string; day: string }
  | { kind: 'media-decl'; appName: string }
  | { kind: 'perm-decl'; appName: string; perm: string }
  | { kind: 'app-privacy'; appName: string; language: string; hints: unknown };

export interface SystemPrompt {
  kind: 'system';
  template: ProjectRecord['template'];
  projectName: string;
  targets: WebFormat[];
  /** Year, month and day, joined by hyphens. */
  day: string;
  opts: SystemPromptOptions;
}

export interface SystemPromptOptions extends ProjectOrigin {
  acceptanceFlows: boolean;
  game?: true;
  database: boolean;
  liveState: true;
  decisions?: string;
  languages?: Locale[];
  defaultLanguage?: Locale;
  uiLocale?: Locale;
  webTools: boolean;
  brief?: ProductBrief;
  external?: ExternalWebInfo;
  onlyToPublish?: true;
  scenario?: 'ask';
  memory?: string;
}

/** What a project was made from, unless it began empty. */
export interface ProjectOrigin {
  importedSource?: 'website' | 'code';
  siteStrategy?: SiteStrategy;
  /** The website's code lies in the project. */
  siteCode?: boolean;
}

export type RenderPrompt = (params: PromptParams) => string;

export const promptMarker: RenderPrompt = (params) => `<<tova-prompt:v1>>${JSON.stringify(params)}`;

/** Stands for the description of a tool or of one of its fields. */
export const toolMarker = (id: string): string => `<<tova-tool:v1:${id}>>`;

let route: () => string = () => 'cloud';

/** The marker, while there is a cloud to read it. */
export const cloudPrompt: RenderPrompt = (params) => {
  if (route() !== 'cloud') throw new AppError('session.needLogin');
  return promptMarker(params);
};

export function setCloudPromptRoute(currentRoute: () => string): RenderPrompt {
  route = currentRoute;
  return cloudPrompt;
}
