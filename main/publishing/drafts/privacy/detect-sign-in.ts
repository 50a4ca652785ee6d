import { join } from 'node:path';
import { collectFiles } from '../../../../common/files/walk-files.ts';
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

const ownFolders = ['app', 'src', 'lib', 'components', 'screens', 'pages'];

const scan = {
  ignoreDirs: new Set(['node_modules', '.git', 'dist', 'build', 'ios', 'android', '.expo', '__tests__']),
  maxDepth: 5,
  maxFiles: 4000,
  include: (name: string) => /\.[tj]sx?$/.test(name) && !/\.(test|spec|d)\.\w+$/.test(name),
};

/** Whether an app's packages or the names of its files speak of signing in. */
export async function detectSignIn(dir: string, appRoot = '.'): Promise<boolean> {
  const root = appRoot.split(/[\\/]/).includes('..') ? dir : join(dir, appRoot);
  const packages = [...packagesOf(await readPackageFile(root))];
  if (packages.some((name) => signInPackagePrefixes.some((prefix) => name.startsWith(prefix)))) return true;
  const files = await Promise.all(ownFolders.map((start) => collectFiles(root, { ...scan, start })));
  return files.flat().some((path) => path.split('/').some(isSignInLike));
}

function isSignInLike(name: string): boolean {
  const words = name.replace(/([a-z\d])([A-Z])/g, '$1-$2').replace(/[^a-z\d]+/gi, '-');
  return /(?:^|-)(?:sign-?in|log-?in|sign-?up|auth|authentication|oauth|sso)(?:-|$)/i.test(words);
}
