import { firstExisting } from '../app-files.ts';
import type { CheckContext } from '../check-context.ts';
import { findExpoConfig } from '../expo-config.ts';
import { expoFacts } from './expo-facts.ts';
import type { AndroidFacts } from './facts.ts';
import { gradleFacts } from './gradle-facts.ts';

const buildFiles = ['android/app', 'app'].flatMap((module) => [
  `${module}/build.gradle`,
  `${module}/build.gradle.kts`,
]);

/** A native module is what gets built, also where an Expo configuration stands beside it. */
export async function androidFacts(context: CheckContext): Promise<AndroidFacts | undefined> {
  const buildFile = await firstExisting(context, buildFiles);
  if (buildFile) return gradleFacts(context, buildFile);
  const expo = context.stack === 'expo' ? await findExpoConfig(context) : undefined;
  return expo && expoFacts(context, expo);
}
