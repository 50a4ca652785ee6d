/*
 * Turns the counts of a remote status into a line of text and into the step to suggest.
 */
import type { RemoteStatus } from '../../../shared/bridge/areas/git.ts';
import type { MessageKey, Translate } from '../../../shared/messages/translate.ts';
import type { releaseMessages } from '../../messages/release/release-messages.ts';

/**
 * With `behind` 2, `ahead` 1 and `dirty` 0 the line has two parts, for 2 behind and 1 ahead. With
 * all three at zero the joined text is empty, and `||` puts the "in sync" text in its place.
 */
export function statusText(status: RemoteStatus, t: Translate<MessageKey<typeof releaseMessages>>): string {
  if (status.remoteEmpty) return t('git.remoteEmpty');
  const differences = (['behind', 'ahead', 'dirty'] as const).filter((kind) => status[kind] > 0);
  return differences.map((kind) => t(`git.${kind}`, { n: status[kind] })).join(' · ') || t('git.inSync');
}

/** What brings both sides together; a push has to wait for the pull. */
export function nextStep(status?: RemoteStatus): 'pull' | 'push' | undefined {
  // The order decides: with `behind` 2 and `ahead` 1 the answer is `pull`, and `push` follows once
  // `behind` is 0.
  if (!status) return undefined;
  if (status.behind > 0) return 'pull';
  return status.ahead > 0 || status.dirty > 0 || status.remoteEmpty ? 'push' : undefined;
}
