import { publishMessages } from '../../../shared/messages/publish/publish-messages.ts';
import type { StorePlatform } from '../../../shared/records/product-code.ts';
import type { BoardBuild, BoardReport } from '../../../shared/records/publishing/publish-board.ts';
import { cutText } from '../../../shared/text/cut-text.ts';
import { dateTimeLabel } from '../../ui/labels/dates.ts';
import { useT } from '../../ui/language/locale.ts';
import { LineFold } from '../../ui/lists/line-fold.tsx';

const shortened = (message: string) => (message.length > 24 ? `${cutText(message, 23)}…` : message);

const versionOf = ({ version_name, version_code }: BoardBuild) =>
  [version_name && `v${version_name}`, version_code && `(${version_code})`].filter(Boolean).join(' ');

/** Nothing while the row above tells all there is. */
export function BuildHistory({ board, os }: { board: BoardReport; os: StorePlatform }) {
  const t = useT(publishMessages);
  const builds = board.builds.filter(({ platform }) => platform === os);
  if (builds.length < 2) return null;
  return (
    <LineFold label={t('pubb.history')} sum={builds.length}>
      <ul className="inside pubb-history">
        {builds.map((build) => (
          <li key={build.id}>
            <span>
              {t(`pubb.row.${os}`)} {versionOf(build)}
            </span>
            <span>
              {build.commit && (
                <span title={build.commit.sha.slice(0, 7)}>{shortened(build.commit.message)} · </span>
              )}
              {t.word(`pubb.build.${build.status}`)} · {dateTimeLabel(build.created_at)}
            </span>
          </li>
        ))}
        {board.pushedFixes.map((branch) => (
          <li key={branch}>
            {t('pubb.pushedFix')} <code>{branch}</code>
          </li>
        ))}
      </ul>
    </LineFold>
  );
}
