import { isLocale } from '../../../../shared/messages/languages.ts';
import type { ProjectRecord } from '../../../../shared/records/project.ts';
import type { Run } from '../run.ts';
import { stampedName } from '../steps.ts';

/** Imports a folder, derives an app from a website, or begins from a template. */
export async function createFlowProject(run: Run): Promise<ProjectRecord> {
  const { rooms, env, log } = run;
  const { VELMORA_SMOKE_IMPORT: path, VELMORA_SMOKE_FROMWEB: website, VELMORA_SMOKE_MODE: wanted } = env;
  if (path) {
    const importFrom = { type: 'folder', path } as const;
    return rooms.projects.create(stampedName('导入冒烟'), 'web', ['pc', 'h5'], log, { importFrom });
  }
  if (website) {
    const fromWeb = await websiteSpec(run, website);
    return rooms.projects.create(stampedName('套壳冒烟'), 'app', [], log, { fromWeb });
  }
  const mode = wanted === 'app' || wanted === 'game' ? wanted : 'web';
  const languages = (env.VELMORA_SMOKE_LANGS ?? '').split(/\s*,\s*|\s+/).filter(isLocale);
  const spoken = languages.length > 0 ? { languages, defaultLanguage: languages[0] } : {};
  return rooms.projects.create(stampedName('冒烟'), mode, ['pc', 'h5'], log, spoken);
}

async function websiteSpec({ rooms: { projects, cloudAppIdOf, cloud }, env }: Run, named: string) {
  const [id = '', strategy] = named.split(':');
  const project = await projects.get(id);
  if (!project) throw new Error('VELMORA_SMOKE_FROMWEB 指向的项目不存在');
  const appId = await cloudAppIdOf(id);
  const siteUrl = env.VELMORA_SMOKE_SITE_URL || (appId && (await cloud.getApp(appId)).app.published_url);
  if (!siteUrl) throw new Error('网站项目还没发布');
  return { project, siteUrl, strategy: strategy === 'native' ? 'native' : 'shell' } as const;
}
