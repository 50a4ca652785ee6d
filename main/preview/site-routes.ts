import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { collectFilesSync } from '../../common/files/walk-files.ts';
import type { ProjectRecord } from '../../shared/records/project.ts';

const routeIgnoreDirs: ReadonlySet<string> = new Set(['node_modules']);
const screenPattern = /^(?![_+])(.+)\.[jt]sx?$/;
const pagePattern = /^page\.[jt]sx?$/;
const languagePattern = /^\[(locale|lang|language)\]$/;

export interface SiteRouteOptions {
  max?: number;
  /** Stands in for a language in the address. */
  defaultLanguage?: string;
}

/** The pages of a project that can be opened without knowing more than their address; the start page first. */
export function listSiteRoutes(
  projectDir: string,
  template: ProjectRecord['template'] = 'web-next',
  { max = 8, defaultLanguage }: SiteRouteOptions = {},
): string[] {
  const isMobile = template === 'mobile-expo';
  const folders = isMobile ? ['app'] : ['src/app', 'app'];
  const folder = folders.find((name) => existsSync(join(projectDir, name)));
  const routes = new Set(['/']);
  if (folder) {
    const files = collectFilesSync(join(projectDir, folder), {
      ignoreDirs: routeIgnoreDirs,
      maxDepth: 6,
      followSymlinks: true,
      sort: true,
    });
    for (const file of files) {
      if (routes.size >= max) break;
      // What answers programs lies there; deeper it is a page, as of a product's own documentation.
      if (file.startsWith('api/')) continue;
      const parts = isMobile ? screenParts(file) : pageParts(file);
      const route = parts && routeOf(parts, defaultLanguage);
      if (route) routes.add(route);
    }
  }
  return [...routes].slice(0, max);
}

/** Expo: every file is a screen, except layouts and special ones. */
function screenParts(file: string): string[] | undefined {
  const folders = file.split('/');
  const name = screenPattern.exec(folders.pop() ?? '')?.[1];
  if (name === undefined) return undefined;
  return name === 'index' ? folders : [...folders, name];
}

/** Next.js: each folder with a page file. */
function pageParts(file: string): string[] | undefined {
  const folders = file.split('/');
  return pagePattern.test(folders.pop() ?? '') ? folders : undefined;
}

function routeOf(parts: string[], defaultLanguage?: string): string | undefined {
  const kept: string[] = [];
  for (const part of parts) {
    if (part === '' || part.startsWith('@') || /^\(.*\)$/.test(part)) continue;
    if (part.startsWith('_')) return undefined;
    if (!/^\[.*\]$/.test(part)) kept.push(part);
    else if (defaultLanguage && languagePattern.test(part)) kept.push(defaultLanguage);
    else return undefined;
  }
  return `/${kept.join('/')}`;
}
