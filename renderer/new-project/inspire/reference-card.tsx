import { useState } from 'react';
import type { InspirationCard } from '../../../shared/bridge/areas/cloud.ts';
import { inspireMessages } from '../../messages/inspire/inspire-messages.ts';
import { classes } from '../../ui/controls/classes.ts';
import { Icon } from '../../ui/icons/icon.tsx';
import { useLocale, useT } from '../../ui/language/locale.ts';
import { Pill } from '../../ui/lists/marks.tsx';
import { popularity, regionBadges } from './card-facts.ts';

interface ReferenceCardProps {
  card: InspirationCard;
  on: boolean;
  onToggle: () => void;
}

/** The whole row is the label of its box; a click on a link inside a label ticks nothing. */
export function ReferenceCard({ card, on, onToggle }: ReferenceCardProps) {
  const t = useT(inspireMessages);
  return (
    <label className={classes('inspire-card', 'check', on && 'on')}>
      <input type="checkbox" aria-label={card.name} checked={on} onChange={onToggle} />
      <div>
        <header>
          {card.icon && <CardIcon address={card.icon} />}
          <div>
            <p>
              <b>{card.name}</b>
              {card.kind === 'web-game' && <Pill>{t('inspire.webGame')}</Pill>}
              {card.audience && <small>{card.audience}</small>}
            </p>
            <PopularityLine card={card} />
          </div>
          {card.url && (
            <a className="link" href={card.url} target="_blank" rel="noreferrer" title={card.url}>
              {t('inspire.open')}
              <Icon name="out" size={12} />
            </a>
          )}
        </header>
        <RegionBadges regions={card.regions ?? []} />
        <small>{card.tagline}</small>
        <ul>
          {card.highlights.map((highlight) => (
            <li key={highlight}>{highlight}</li>
          ))}
        </ul>
      </div>
    </label>
  );
}

function CardIcon({ address }: { address: string }) {
  const [broken, setBroken] = useState(false);
  if (broken) return null;
  return (
    <img
      src={address}
      alt=""
      referrerPolicy="no-referrer"
      draggable={false}
      onError={() => setBroken(true)}
    />
  );
}

function PopularityLine({ card }: { card: InspirationCard }) {
  const text = popularity(useT(inspireMessages), useLocale(), card);
  return text && <small>{text}</small>;
}

function RegionBadges({ regions }: { regions: readonly string[] }) {
  const t = useT(inspireMessages);
  const badges = regionBadges(t, regions);
  if (badges.length === 0) return null;
  return (
    <ul className="inspire-regions" aria-label={t('inspire.regions')}>
      {badges.map(({ text, title, warning }) => (
        <li key={text} className={classes('pill', !warning && 'accent')} title={title}>
          {warning && <Icon name="alert" size={12} />}
          {text}
        </li>
      ))}
    </ul>
  );
}
