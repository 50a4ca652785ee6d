import { useEffect, useState } from 'react';
import { BoatSign } from '../ui/boat/boat-sign.tsx';
import { Hull } from '../ui/boat/hull.tsx';
import { Segments } from '../ui/controls/choices.tsx';
import { Icon } from '../ui/icons/icon.tsx';
import { type IconName, iconSet } from '../ui/icons/icon-set.ts';
import { LanguageMenu } from '../ui/language/language-menu.tsx';
import { useT } from '../ui/language/locale.ts';
import { ConfirmHost } from '../ui/modal/confirm.tsx';
import {
  type FontSize,
  setFontSize,
  setTheme,
  storedFontSize,
  storedTheme,
  type ThemeChoice,
} from '../ui/theme/theme.ts';
import { TooltipLayer } from '../ui/tooltip/tooltip-layer.tsx';
import { Buttons, Choosing, Fields, MenuExample, StepsExample } from './acting.tsx';
import { Dialogs } from './dialogs.tsx';
import {
  Chips,
  Empty,
  ErrorsExample,
  LedgerExample,
  Loading,
  Mascots,
  Notices,
  Stages,
  StatesTable,
  Telling,
  ValuesTable,
} from './telling.tsx';
import { galleryMessages } from './words.ts';

/** Every control in every state, with real words. */
export function Gallery({ framed }: { framed: boolean }) {
  const t = useT(galleryMessages);
  useEffect(() => void document.fonts.ready.then(fitFrame), []);
  return (
    <>
      <header className="gallery-head">
        <BoatSign />
        <h1>{t('controls')}</h1>
        <p className="cut">{t('intro')}</p>
        {!framed && <Looks />}
      </header>
      <main className="gallery">
        <div>
          <Buttons />
          <Fields />
        </div>
        <div>
          <Choosing />
          <MenuExample />
          <StepsExample />
          <Dialogs />
          <Mascots />
        </div>
        <div>
          <Stages />
          <Chips />
          <Notices />
          <Telling />
        </div>
        <div>
          <ErrorsExample />
          <Empty />
          <Loading />
        </div>
      </main>
      <Shapes />
      <div className="gallery facts">
        <ValuesTable />
        <StatesTable />
        <LedgerExample />
      </div>
      <div className="gallery shapes">
        <section>
          <h2>{t('icons')}</h2>
          <div className="all-icons">
            {(Object.keys(iconSet) as IconName[]).map((name) => (
              <span key={name} title={name}>
                <Icon name={name} size={16} />
              </span>
            ))}
          </div>
        </section>
      </div>
      <ConfirmHost cancelLabel={t('cancel')} />
      <TooltipLayer />
    </>
  );
}

/** In the side-by-side view each frame is as high as what it shows. */
function fitFrame() {
  window.frameElement?.setAttribute('height', String(document.documentElement.scrollHeight));
}

function Looks() {
  const t = useT(galleryMessages);
  const [theme, chooseTheme] = useState(storedTheme);
  const [size, chooseSize] = useState(storedFontSize);
  return (
    <>
      <a className="link" href="?compare">
        {t('sideBySide')}
      </a>
      <Segments<FontSize>
        label="text size"
        value={size}
        choices={[
          { value: 'normal', label: 'A' },
          { value: 'large', label: 'A+' },
          { value: 'xlarge', label: 'A++' },
        ]}
        onChange={(next) => {
          setFontSize(next);
          chooseSize(next);
        }}
      />
      <Segments<ThemeChoice>
        label="theme"
        value={theme}
        choices={[
          { value: 'system', label: <Icon name="monitor" /> },
          { value: 'light', label: '○' },
          { value: 'dark', label: '●' },
        ]}
        onChange={(next) => {
          setTheme(next);
          chooseTheme(next);
        }}
      />
      <LanguageMenu />
    </>
  );
}

function Shapes() {
  const t = useT(galleryMessages);
  const stages = [
    { name: 'plan' },
    { name: 'frames', frames: 1 },
    { name: 'planks', frames: 1, planks: 0.5 },
    { name: 'paint', frames: 1, planks: 1, paint: 0.6 },
    { name: 'sail', frames: 1, planks: 1, paint: 1, sail: 0.5 },
    { name: 'afloat', frames: 1, planks: 1, paint: 1, sail: 1, afloat: true },
  ];
  return (
    <div className="gallery shapes">
      <section>
        <h2>{t('shape')}</h2>
        <ol>
          {stages.map(({ name, ...stage }) => (
            <li key={name}>
              <Hull {...stage} />
              {t(name)}
            </li>
          ))}
        </ol>
      </section>
    </div>
  );
}
