const subSteps = [
  'privacy',
  'appInfo',
  'version',
  'localization',
  'screenshots',
  'review',
  'pricing',
] as const;

/** How far a submission to the App Store has come. */
export function submissionSubSteps(step: string | undefined, privacyDone: boolean) {
  const names: readonly unknown[] = subSteps;
  const found = names.indexOf(step);
  const current = found >= 0 ? found : Number(privacyDone);
  return subSteps.map(
    (key, at) => ({ key, state: at < current ? 'done' : at === current ? 'now' : 'todo' }) as const,
  );
}
