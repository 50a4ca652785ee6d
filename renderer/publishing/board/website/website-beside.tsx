import { publishMessages } from '../../../../shared/messages/publish/publish-messages.ts';
import { Button } from '../../../ui/controls/button.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { OutsideLink } from '../../../ui/links/outside-links.tsx';
import { useBoard } from '../board-context.ts';

/** The website that an app has beside it. */
export function WebsiteBeside() {
  const t = useT(publishMessages);
  const { board, canAct, act } = useBoard();
  const address = board.rows.find((row) => row.target === 'web')?.detail;
  return (
    <div className="line">
      {address && <OutsideLink href={address}>{address}</OutsideLink>}
      <Button
        size="small"
        look={address ? 'plain' : 'primary'}
        disabled={!canAct}
        onClick={() => act({ kind: 'web' })}
      >
        {t(address ? 'pubb.update' : 'pubb.goLive')}
      </Button>
    </div>
  );
}
