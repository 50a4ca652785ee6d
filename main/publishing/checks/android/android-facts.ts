import { firstExisting, isMadeAnew } from '../app-files.ts';
import type { CheckContext } from '../check-context.ts';
import { type Decided, type ExpoConfig, findExpoConfig, identityOf } from '../expo-config.ts';
import { expoFacts } from './expo-facts.ts';
import type { AndroidFacts } from './facts.ts';
import { gradleFacts, gradleIdentity } from './gradle-facts.ts';

const buildFiles = ['android/app', 'app'].flatMap((module) => [
  `${module}/build.gradle`,
  `${module}/build.gradle.kts`,
]);

/** A native module is what gets built, also where an Expo configuration stands beside it. */
async function readBuild<Answer>(
  context: CheckContext,
  module: (buildFile: string) => Promise<Answer>,
  config: (expo: ExpoConfig) => Answer | Promise<Answer>,
): Promise<Answer | undefined> {
  const buildFile = (await isMadeAnew(context, 'android')) ? null : await firstExisting(context, buildFiles);
  if (buildFile) return module(buildFile);
  const expo = context.stack === 'expo' ? await findExpoConfig(context) : undefined;
  return expo && config(expo);
}

export const androidFacts = (context: CheckContext): Promise<AndroidFacts | undefined> =>
  readBuild(
    context,
    (buildFile) => gradleFacts(context, buildFile),
    (expo) => expoFacts(context, expo),
  );

/** The package's name alone. */
export const androidIdentity = (context: CheckContext): Promise<Decided | undefined> =>
  readBuild(
    context,
    (buildFile) => gradleIdentity(context, buildFile),
    (expo) => identityOf(expo, 'android'),
  );
