import { releaseMessages } from '../../messages/release/release-messages.ts';
import { Button } from '../../ui/controls/button.tsx';
import { useT } from '../../ui/language/locale.ts';
import { PanelSection } from '../../ui/panel/panel-section.tsx';

interface MakeAppSectionProps {
  game: boolean;
  /** Missing while nobody knows. */
  published?: boolean;
  onMakeApp(): void;
}

export function MakeAppSection({ game, published, onMakeApp }: MakeAppSectionProps) {
  const t = useT(releaseMessages);
  return (
    <PanelSection title={t('tab.makeApp')} open={published}>
      <p className="muted">{t(game ? 'makeApp.introGame' : 'makeApp.intro')}</p>
      {!game && (
        <ul className="two-ways muted">
          <li>{t('makeApp.pathShell')}</li>
          <li>{t('makeApp.pathNative')}</li>
        </ul>
      )}
      <div className="spread">
        <small className="faint">{published === false && t('makeApp.needPublishHint')}</small>
        <Button size="small" onClick={onMakeApp}>
          {t('makeApp.button')}
        </Button>
      </div>
    </PanelSection>
  );
}
