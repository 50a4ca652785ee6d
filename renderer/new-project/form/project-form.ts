import { type Locale, locales } from '../../../shared/messages/languages.ts';
import type { EndpointMode, SiteStrategy, WebFormat } from '../../../shared/records/project.ts';
import { toggleLanguage as toggleChoice } from '../../project-settings/language-choice.ts';
import { noRepoAccess, type RepoAccess } from '../../repositories/repo-access.ts';
import type { MigrateHandoff } from '../handoff.ts';

/** All that can be said about a new product beside its idea. */
export interface ProjectForm {
  name: string;
  mode: EndpointMode;
  /** Nothing, existing code, or for apps a live website. */
  source: 'blank' | 'code' | 'site';
  /** For a website's code: it stays as it is, or moves into a standard project. */
  codeRoute: 'adopt' | 'migrate';
  adoptFrom: RepoAccess;
  migrateFrom: 'folder' | 'git';
  /** A folder or an archive. */
  folder?: string;
  /** The folder or repository that holds material for a website, not its code. */
  materials?: string;
  gitUrl: string;
  siteUrl: string;
  strategy: SiteStrategy;
  languages: Locale[];
  defaultLanguage: Locale;
  targets: WebFormat[];
}

export interface FormProps {
  form: ProjectForm;
  change: (fields: Partial<ProjectForm>) => void;
  onPublishFolder?: (folder: string) => void;
}

const defaultLanguagesFor = (locale: Locale): Locale[] => (locale === 'id' ? ['id', 'en'] : [locale]);

/** What a product speaks when it is begun in a window of that language. */
export const languagesFor = (locale: Locale): Pick<ProjectForm, 'languages' | 'defaultLanguage'> => ({
  languages: defaultLanguagesFor(locale),
  defaultLanguage: locale,
});

export const freshForm = (mode: EndpointMode, locale: Locale): ProjectForm => ({
  name: '',
  mode,
  source: 'blank',
  codeRoute: 'adopt',
  adoptFrom: noRepoAccess,
  migrateFrom: 'folder',
  gitUrl: '',
  siteUrl: '',
  strategy: 'shell',
  ...languagesFor(locale),
  targets: ['pc', 'h5'],
});

export const isAdopting = ({ mode, source, codeRoute }: ProjectForm): boolean =>
  mode === 'web' && source === 'code' && codeRoute === 'adopt';

export const withMode = (form: ProjectForm, mode: EndpointMode): ProjectForm => ({
  ...form,
  mode,
  source: mode !== 'app' && form.source === 'site' ? 'blank' : form.source,
});

export function toggleLanguage(form: ProjectForm, language: Locale): ProjectForm {
  const { chosen, first } = toggleChoice({ chosen: form.languages, first: form.defaultLanguage }, language);
  return { ...form, languages: locales.filter((locale) => chosen.includes(locale)), defaultLanguage: first };
}

/** The last one always stays. */
export function toggleTarget(form: ProjectForm, target: WebFormat): ProjectForm {
  const others = form.targets.filter((other) => other !== target);
  if (!others.length) return form;
  return { ...form, targets: form.targets.includes(target) ? others : [...others, target] };
}

const archiveEnding = /\.(zip|tar\.gz|tgz)$/i;

export const isArchive = (path: string): boolean => archiveEnding.test(path);

/** A drop doesn't say what is a folder: that is what has neither a type nor an ending. */
export const isFolderOrArchive = ({ name, type }: Pick<File, 'name' | 'type'>): boolean =>
  isArchive(name) || (!type && !/\.[a-z\d]{1,5}$/i.test(name));

const lastName = (path: string) => path.split(/[/\\]/).findLast(Boolean) ?? '';

/** The code comes from there, and names the product unless the person has. */
export function withFolder(form: ProjectForm, folder: string): ProjectForm {
  const name = form.name.trim() ? form.name : lastName(folder).replace(archiveEnding, '');
  return { ...form, name, folder, source: 'code', codeRoute: 'migrate', migrateFrom: 'folder' };
}

/** Begins with the code that couldn't be published as it is. */
export function withMigration(
  form: ProjectForm,
  { folder, git, materials: isMaterial }: MigrateHandoff = {},
): ProjectForm {
  const materials = isMaterial ? (folder ?? git) : undefined;
  if (folder) return { ...withFolder(form, folder), materials };
  if (!git) return form;
  const name = form.name || lastName(git.trim()).replace(/\.git$/, '');
  return { ...form, name, source: 'code', codeRoute: 'migrate', migrateFrom: 'git', gitUrl: git, materials };
}
