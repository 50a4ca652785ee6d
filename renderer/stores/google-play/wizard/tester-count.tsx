import '../../pieces/pieces.css';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { classes } from '../../../ui/controls/classes.ts';
import { useT } from '../../../ui/language/locale.ts';
import { dotted } from '../../pieces/release-words.ts';

interface Testers {
  listed: number;
  need: number;
  /** Null when it was asked for but not read yet. */
  optedIn?: number | null;
}

function testerJoinState({ listed, need, optedIn }: Testers) {
  const unknown = optedIn === null;
  const short = unknown ? 0 : Math.max(0, need - (optedIn ?? listed));
  return { joined: optedIn ?? undefined, unknown, short, ok: !unknown && !short };
}

export function TesterCount(testers: Testers) {
  const t = useT(releaseMessages);
  const { listed, need } = testers;
  const { joined, unknown, short, ok } = testerJoinState(testers);
  return (
    <span className={classes('release-now-count', ok && 'ok')}>
      {joined === undefined
        ? dotted(
            t('release.testersCount', { n: listed, need }),
            unknown && t('release.joinedUnknown'),
            short > 0 && t('release.testersShort', { n: short }),
          )
        : dotted(t('release.joinedCount', { n: joined, need }), t('release.progressListed', { n: listed }))}
      {ok && ' ✓'}
    </span>
  );
}
