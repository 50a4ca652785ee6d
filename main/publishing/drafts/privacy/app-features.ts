import { readdir } from 'node:fs/promises';
import { join } from 'node:path';
import { pathExists } from '../../../../common/files/walk-files.ts';
import type { ProjectRecord } from '../../../../shared/records/project.ts';
import type { AppFeatures } from '../../../../shared/records/publishing/release-workflow.ts';
import { hasDatabaseUrl } from '../../../projects/running/server-env.ts';
import { readForeignFile } from '../../../projects/stack/read-foreign-file.ts';
import { packagesOf, readPackageFile } from '../../../projects/stack/web-project.ts';

const adPackage =
  /admob|google-mobile-ads|applovin|unity-ads|ironsource|audience-network|appodeal|chartboost|vungle|inmobi|pangle|mintegral|adsense|startapp/i;

const socialWord =
  /^(?:(?:comment|post|forum|thread|friend|friendship|follow|follower|review|like|feed|dm|room)s?|reply|replies)$/i;

/** What an app does with its users' data, told by the files that the template's kits bring. */
export async function appFeatures({ dir }: Pick<ProjectRecord, 'dir'>): Promise<AppFeatures> {
  const has = async (...paths: string[]) =>
    (await Promise.all(paths.map((path) => pathExists(join(dir, path))))).includes(true);
  const packs = await Promise.all([dir, join(dir, 'server')].map(readPackageFile));
  return {
    auth: await has('lib/auth.tsx', 'server/src/lib/auth.ts'),
    billing: await has('lib/billing.ts', 'server/src/lib/billing.ts'),
    ai: await has('lib/ai.ts', 'server/src/lib/ai.ts'),
    webview:
      (await readForeignFile(dir, 'app/index.tsx')).includes('WebView') ||
      (await has('components/web-shell.tsx')),
    database: hasDatabaseUrl(dir),
    analytics: await has('lib/analytics.ts'),
    share: await has('lib/share.ts'),
    adSdk: packs.flatMap((pack) => [...packagesOf(pack)]).some((name) => adPackage.test(name)),
    socialTables: [...new Set(await tableNames(dir))].filter(isSocial),
  };
}

async function tableNames(dir: string): Promise<string[]> {
  const names: string[] = [];
  for (const folder of [join(dir, 'server/src/db'), join(dir, 'src/db')]) {
    const files = await readdir(folder).catch(() => []);
    for (const file of files.filter((name) => name.endsWith('.ts'))) {
      const code = (await readForeignFile(folder, file)).replace(/^[ \t]*\/\/.*/gm, '');
      for (const [, name = ''] of code.matchAll(/(?:pg|sqlite|mysql)Table\(\s*["'`](\w+)["'`]/g))
        names.push(name);
    }
  }
  return names;
}

const isSocial = (table: string): boolean =>
  /direct_?message/.test(table) || table.split(/_|(?=[A-Z])/).some((part) => socialWord.test(part));
