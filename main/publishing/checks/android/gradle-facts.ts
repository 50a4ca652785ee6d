import { posix } from 'node:path';
import { parseGradleIds, parsePubspecVersion } from '../../../projects/stack/identifiers.ts';
import { exists, listDir, readManifest, readText, readXml } from '../app-files.ts';
import type { CheckContext } from '../check-context.ts';
import { isCommentLine } from '../code/code-signals.ts';
import { numberIn } from '../expo-config.ts';
import { permissionFacts } from './dependency-permissions.ts';
import type { AndroidFacts } from './facts.ts';

/** Where a build's shared values are kept. */
const variableFiles = [
  'android/variables.gradle',
  'android/build.gradle',
  'android/build.gradle.kts',
  'variables.gradle',
  'build.gradle',
];
const iconFolders = ['mdpi', 'hdpi', 'xhdpi', 'xxhdpi', 'xxxhdpi'].map((density) => `mipmap-${density}`);

export async function gradleFacts(context: CheckContext, buildFile: string): Promise<AndroidFacts> {
  const main = `${posix.dirname(buildFile)}/src/main`;
  const permissionFile = `${main}/AndroidManifest.xml`;
  const build = await readGradle(context, buildFile);
  const manifest = parseManifest((await readXml(context, permissionFile, 'manifest')) ?? '');
  const pubspec = context.stack === 'flutter' ? ((await readText(context, 'pubspec.yaml')) ?? '') : undefined;
  const { androidPackage, buildNumber } = parseGradleIds(build);
  const applicationIdBy = /\bapplicationId\b[\s=(]*([^\s"'=()][^\n]*|"[^"\n]*\$[^"\n]*")/
    .exec(build)?.[1]
    ?.trim();
  const isInPubspec = pubspec !== undefined && buildNumber === undefined;
  return {
    applicationId: applicationIdBy ? undefined : androidPackage,
    applicationIdBy,
    idFile: buildFile,
    versionCode: numberIn(isInPubspec ? parsePubspecVersion(pubspec).buildNumber : buildNumber),
    versionFile: isInPubspec ? 'pubspec.yaml' : buildFile,
    targetSdkFile: buildFile,
    ...(await targetSdkOf(context, build)),
    ...(await permissionFacts(context, manifest)),
    permissionFile,
    hasInternet: manifest.requested.includes('INTERNET'),
    cleartextAllowed: manifest.cleartextAllowed,
    icons: { missing: await missingIcons(context, `${main}/res`, pubspec), files: [`${main}/res`] },
  };
}

/** Old values often stay behind as comments. */
async function readGradle(context: CheckContext, path: string): Promise<string> {
  const lines = await readManifest(context, path, (text) => text.split('\n'));
  return lines?.filter((line) => !isCommentLine(line)).join('\n') ?? '';
}

async function targetSdkOf(context: CheckContext, build: string): Promise<Partial<AndroidFacts>> {
  const value = /\btargetSdk(?:Version)?\b[\s=(]*([\w.]+)/.exec(build)?.[1];
  if (!value) return { targetSdkBy: 'Android Gradle Plugin' };
  if (/^\d+$/.test(value)) return { targetSdk: Number(value) };
  if (value.startsWith('flutter.')) return { targetSdkBy: 'Flutter SDK' };
  const name = value.split('.').at(-1);
  for (const file of name ? variableFiles : []) {
    const assigned = (await readGradle(context, file)).matchAll(/\b(\w+)\s*=\s*(\d+)/g);
    const found = assigned.find((match) => match[1] === name);
    if (found) return { targetSdk: Number(found[2]), targetSdkFile: file };
  }
  return { targetSdkBy: value };
}

function parseManifest(xml: string) {
  const requested: string[] = [];
  const blocked: string[] = [];
  for (const [tag] of xml.matchAll(/<uses-permission(?:-sdk-23)?\s[^<>]*>/g)) {
    const name = /android:name\s*=\s*["'](?:android\.permission\.)?([A-Z_]+)["']/.exec(tag)?.[1];
    if (name) (/tools:node\s*=\s*["']remove["']/.test(tag) ? blocked : requested).push(name);
  }
  return {
    requested,
    blocked,
    cleartextAllowed: /usesCleartextTraffic="true"|networkSecurityConfig=/.test(xml),
  };
}

async function missingIcons(context: CheckContext, resources: string, pubspec = ''): Promise<string[]> {
  const [, generator = ''] = pubspec.split(/^flutter_(?:launcher_)?icons:/m);
  const source = /image_path:\s*["']?([^\s"']+)/.exec(generator)?.[1];
  if (source && (await exists(context, source))) return [];
  if (await exists(context, `${resources}/mipmap-anydpi-v26/ic_launcher.xml`)) return [];
  const listed = await Promise.all(iconFolders.map((folder) => listDir(context, `${resources}/${folder}`)));
  return iconFolders.filter(
    (_folder, index) => !listed[index]?.some((name) => name.startsWith('ic_launcher')),
  );
}
