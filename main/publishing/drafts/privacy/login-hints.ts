import { join } from 'node:path';
import { walkDir } from '../../../../common/files/walk-files.ts';
import type { ReleaseFeatures } from '../../../../shared/bridge/areas/release/play-store.ts';
import type { PublishSource } from '../../../../shared/records/product-code.ts';
import { packagesOf, readPackageFile } from '../../../projects/stack/web-project.ts';

const signInPackagePrefixes = [
  'expo-auth-session',
  'expo-apple-authentication',
  'expo-local-authentication',
  '@react-native-google-signin/',
  'react-native-app-auth',
  '@clerk/',
  '@auth0/',
  'react-native-auth0',
  'next-auth',
  '@supabase/auth-',
  '@supabase/ssr',
  'firebase',
  '@react-native-firebase/auth',
  'aws-amplify',
  '@okta/',
  'react-native-fbsdk',
  'passport',
];

const scan = {
  folders: ['app', 'src', 'lib', 'components', 'screens', 'pages'],
  ignoreDirs: new Set(['node_modules', '.git', 'dist', 'build', 'ios', 'android', '.expo', '__tests__']),
  maxDepth: 5,
  entries: 4000,
};

export async function loginHints(
  dir: string,
  source?: Pick<PublishSource, 'appRoot' | 'tova'> | null,
): Promise<Pick<ReleaseFeatures, 'loginLikely' | 'external'>> {
  return { loginLikely: await detectSignIn(dir, source?.appRoot), external: Boolean(source && !source.tova) };
}

async function detectSignIn(dir: string, appRoot = '.'): Promise<boolean> {
  const root = appRoot.split(/[\\/]/).includes('..') ? dir : join(dir, appRoot);
  const packages = [...packagesOf(await readPackageFile(root))];
  if (packages.some((name) => signInPackagePrefixes.some((prefix) => name.startsWith(prefix)))) return true;
  let left = scan.entries;
  for (const start of scan.folders) {
    for await (const { rel, name } of walkDir(root, { ...scan, start })) {
      if (left-- === 0) return false;
      const isCode = /\.[tj]sx?$/.test(name) && !/\.(test|spec|d)\.\w+$/.test(name);
      if (
        rel
          .split('/')
          .slice(0, isCode ? undefined : -1)
          .some(isSignInLike)
      )
        return true;
    }
  }
  return false;
}

function isSignInLike(name: string): boolean {
  const words = name.replace(/([a-z\d])([A-Z])/g, '$1-$2').replace(/[^a-z\d]+/gi, '-');
  return /(?:^|-)(?:sign-?in|log-?in|sign-?up|auth|authentication|oauth|sso)(?:-|$)/i.test(words);
}
