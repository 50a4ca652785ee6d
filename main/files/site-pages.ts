import { open } from 'node:fs/promises';
import { join, posix } from 'node:path';
import { collectFiles } from '../../common/files/walk-files.ts';
import { isMarkdown, isPage } from '../../shared/file-kinds.ts';
import type { SiteDoc, SitePages } from '../../shared/records/project-files.ts';
import { savedRepliesDir } from '../agent/conversation/chat-documents.ts';
import { listSiteRoutes } from '../preview/site-routes.ts';

const mostFiles = 60;
const walk = {
  maxDepth: 6,
  sort: true,
  skipSymlinks: true,
  ignoreDirs: new Set(['node_modules', '.next', '.git', '.velmora']),
};
const isPublicDoc = (name: string) => isPage(name) || isMarkdown(name) || /\.pdf$/i.test(name);

/** What the address bar offers: the site's pages and the documents in its folder. */
export async function listSitePages(projectDir: string): Promise<SitePages> {
  const pages = listSiteRoutes(projectDir, 'web-next', { max: mostFiles });
  return {
    pages: pages.sort((a, b) => a.length - b.length || a.localeCompare(b)),
    docs: await listDocs(projectDir),
  };
}

async function listDocs(projectDir: string): Promise<SiteDoc[]> {
  const find = (start: string, include: (name: string) => boolean) =>
    collectFiles(projectDir, { ...walk, start, include });
  const found = [...(await find('public', isPublicDoc)), ...(await find('docs', isMarkdown))];
  const paths = found.filter((path) => !path.startsWith(`${savedRepliesDir}/`)).slice(0, mostFiles);
  const docs = paths.map(async (path) => ({
    path,
    title: docTitle(path, await readBeginning(join(projectDir, path)).catch(() => '')),
    online: path.startsWith('public/') ? path.slice('public/'.length) : null,
  }));
  return sortSiteDocs(await Promise.all(docs));
}

async function readBeginning(path: string): Promise<string> {
  await using file = await open(path);
  const { buffer, bytesRead } = await file.read(Buffer.alloc(16_000));
  return buffer.toString('utf8', 0, bytesRead).slice(0, 4000);
}

function docTitle(path: string, text: string): string {
  if (/\.pdf$/i.test(path)) return posix.basename(path);
  const named = isPage(path)
    ? /<title[^>]*>([^<]{1,120})<\/title>/i.exec(text)
    : /^#[ \t]+(.{1,120})$/m.exec(text);
  return named?.[1]?.trim() || posix.basename(path);
}

/** The site's own pages first; a document kept in two forms is listed once. */
function sortSiteDocs(docs: SiteDoc[]): SiteDoc[] {
  const rank = ({ online, path }: SiteDoc) => (online === null ? 2 : isPage(path) ? 0 : 1);
  return docs
    .toSorted((a, b) => rank(a) - rank(b) || a.path.localeCompare(b.path))
    .filter((doc, index, all) => all.findIndex(({ title }) => title === doc.title) === index);
}
