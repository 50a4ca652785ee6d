import type { ImportSpec } from '../../../shared/bridge/areas/projects.ts';
import { workspaceMessages } from '../../messages/workspace/workspace-messages.ts';
import { isOtherBranch, shownBranch } from '../../repositories/repo-access.ts';
import { canonicalRepoUrl } from '../../repositories/repo-url.ts';
import { velmora } from '../../ui/bridge.ts';
import { UserError } from '../../ui/errors/friendly-error.ts';
import { currentT } from '../../ui/language/locale.ts';
import type { Idea } from '../idea/idea.ts';
import type { Creation } from '../progress/use-creation.ts';
import { isAdopting, type ProjectForm } from './project-form.ts';

/** From a template, whatever code the form names. */
export function templateRoute(
  form: ProjectForm,
  idea: Pick<Idea, 'name' | 'mode'> & Partial<Idea>,
): Creation {
  const { name, said, mode, prompt, files, blueprint } = idea;
  const targets = mode === 'app' ? [] : (idea.targets ?? form.targets);
  // A game's languages are the main process's to choose.
  const { languages, defaultLanguage }: Partial<ProjectForm> = mode === 'game' ? {} : form;
  return {
    title: said ?? name,
    mode,
    firstPrompt: prompt,
    files,
    make: () => velmora.createProject(name, mode, targets, languages, defaultLanguage, blueprint),
  };
}

/** What the form asks for. Throws what the person still has to fill in. */
export function formRoute(form: ProjectForm): Creation {
  const named = { ...form, name: form.name.trim() };
  if (isAdopting(form)) return adoptRoute(named);
  if (form.source === 'site') return siteRoute(named);
  if (form.source === 'code') return importRoute(named);
  return templateRoute(form, { name: named.name, mode: form.mode });
}

function adoptRoute({ name, mode, adoptFrom: { branch, token, ...from } }: ProjectForm): Creation {
  const t = currentT(workspaceMessages);
  const url = canonicalRepoUrl(from.url);
  if (!url) throw new UserError(t('newProject.needGit'));
  return {
    title: name,
    mode,
    adopting: true,
    firstPrompt: t('firstPrompt.adopt'),
    make: () => velmora.adoptProject(name, { url, branch, token }),
  };
}

function siteRoute({ name, mode, siteUrl, strategy, languages, defaultLanguage }: ProjectForm): Creation {
  const t = currentT(workspaceMessages);
  const url = siteUrl.trim();
  if (!url) throw new UserError(t('newProject.needSiteUrl'));
  return {
    title: name,
    mode,
    firstPrompt: t(strategy === 'shell' ? 'firstPrompt.shell' : 'firstPrompt.nativeFromUrl'),
    make: () => velmora.createProjectFromUrl(name, url, strategy, languages, defaultLanguage),
  };
}

function importRoute(form: ProjectForm): Creation {
  const { name, mode, targets, languages, defaultLanguage } = form;
  const source = importSpec(form);
  const from = source.type === 'folder' ? form.folder : form.gitUrl;
  const webKind = from === form.materials ? 'Materials' : 'Web';
  return {
    title: name,
    mode,
    firstPrompt: currentT(workspaceMessages)(`firstPrompt.import${mode === 'app' ? 'App' : webKind}`),
    make: () => velmora.importProject(name, targets, source, mode, languages, defaultLanguage),
  };
}

export function importSpec({ mode, folder, gitUrl, migrateFrom }: ProjectForm): ImportSpec {
  const t = currentT(workspaceMessages);
  // An import takes the repository's own branch, so an address that shows another is refused, not cut.
  const url = isOtherBranch(shownBranch(gitUrl)) ? gitUrl.trim() : canonicalRepoUrl(gitUrl);
  const fromGit = mode === 'app' ? !folder && url !== '' : migrateFrom === 'git';
  if (fromGit && url) return { type: 'git', url };
  if (!fromGit && folder) return { type: 'folder', path: folder };
  throw new UserError(t(fromGit ? 'newProject.needGit' : 'newProject.needFolder'));
}
