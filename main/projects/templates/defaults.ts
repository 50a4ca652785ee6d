import type { Locale } from '../../../shared/messages/languages.ts';
import type { EndpointMode, ProjectRecord, WebFormat } from '../../../shared/records/project.ts';

export type TemplateName = Exclude<ProjectRecord['template'], 'external'>;

type ModeDefaults = Pick<ProjectRecord, 'kind'> & { template: TemplateName; targets: WebFormat[] };

export function modeDefaults(mode: EndpointMode, targets: readonly WebFormat[]): ModeDefaults {
  if (mode === 'app') return { template: 'mobile-expo', kind: 'mobile', targets: [] };
  return { template: 'web-next', kind: 'web', targets: mode === 'game' ? ['h5', 'pc'] : [...targets] };
}

export interface ProductLanguages {
  languages: Locale[];
  defaultLanguage: Locale;
}

/** Games start in Indonesian, for the players that most of them are made for. */
export function languageDefaults(
  mode: EndpointMode,
  chosen: readonly Locale[] = [],
  chosenDefault?: Locale,
): ProductLanguages {
  const languages: Locale[] = chosen.length ? [...chosen] : mode === 'game' ? ['id', 'en', 'zh'] : ['zh'];
  return {
    languages,
    defaultLanguage: defaultOf(languages, chosenDefault, mode === 'game' ? 'id' : undefined),
  };
}

/** The first wish that is among the languages, else the first language. */
export const defaultOf = (languages: readonly Locale[], ...wishes: (Locale | undefined)[]): Locale =>
  wishes.find((wish) => wish && languages.includes(wish)) ?? languages[0] ?? 'zh';

export const defaultBlueprint = (mode: EndpointMode, chosen?: string): string | undefined =>
  chosen || (mode === 'game' ? 'game-blank' : undefined);
