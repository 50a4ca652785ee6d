import { Mascot } from '../ui/boat/mascot.tsx';
import { Button, LinkButton } from '../ui/controls/button.tsx';
import { Chip } from '../ui/controls/choices.tsx';
import { Fold } from '../ui/controls/fold.tsx';
import { type Stage, StageMark } from '../ui/controls/tide.tsx';
import { friendlyError } from '../ui/errors/friendly-error.ts';
import { Caret } from '../ui/icons/icon.tsx';
import { useT } from '../ui/language/locale.ts';
import { Ledger, LedgerRow, State, Table } from '../ui/lists/ledger.tsx';
import { Avatar, KindTag, Pill } from '../ui/lists/marks.tsx';
import { RestoreSkeleton, SideListSkeleton } from '../ui/lists/skeleton.tsx';
import { Banner, Card, EmptyState, ErrorNotice, Notice } from '../ui/notices/notice.tsx';
import { galleryMessages } from './words.ts';

const stages: [Stage, string][] = [
  ['draft', 'draft'],
  ['testing', 'inTesting'],
  ['live', 'live'],
  ['changed', 'changed'],
];

export function Stages() {
  const t = useT(galleryMessages);
  return (
    <section>
      <h2>{t('howFar')}</h2>
      <div className="line">
        {stages.map(([stage, word]) => (
          <StageMark key={stage} stage={stage} label={t(word)} />
        ))}
      </div>
      <div className="line">
        <KindTag kind="web">{t('website')}</KindTag>
        <KindTag kind="app">App</KindTag>
        <KindTag kind="game">{t('game')}</KindTag>
      </div>
      <div className="line">
        <Avatar name="Kiln Street" />
        <Avatar name="Fernwood" kind="app" />
        <Avatar name="摩托" kind="game" />
        <Avatar name="Nina" kind="person" />
        <Avatar name="Mia" kind="person" size={18} />
        <Avatar name="?" kind="person" off />
        <Avatar name="Garden club" size={44} />
      </div>
    </section>
  );
}

export function Chips() {
  const t = useT(galleryMessages);
  return (
    <section>
      <h2>{t('chips')}</h2>
      <div className="line">
        <Chip>{t('atStudio')}</Chip>
        <Chip on>{t('runner')}</Chip>
        <Chip quiet>{t('justBuild')}</Chip>
      </div>
      <div className="line">
        <Pill>{t('website')}</Pill>
        <Pill tone="success">{t('confirmed')}</Pill>
        <Pill tone="attention">{t('waits')}</Pill>
        <Pill tone="danger">{t('refused')}</Pill>
      </div>
    </section>
  );
}

export function Notices() {
  const t = useT(galleryMessages);
  return (
    <section>
      <h2>{t('notices')}</h2>
      <div className="banners">
        <Banner tone="attention" icon="key" action={<LinkButton>{t('addKey')}</LinkButton>}>
          {t('needsKey')}
        </Banner>
        <Banner tone="danger" action={<LinkButton>{t('fixIt')}</LinkButton>}>
          {t('pageStopped')}
        </Banner>
      </div>
      <div className="stack">
        <Notice>{t('signedOut')}</Notice>
        <Notice tone="attention">{t('testers')}</Notice>
        <Notice tone="success">{t('confirmed')}</Notice>
      </div>
    </section>
  );
}

export function Telling() {
  const t = useT(galleryMessages);
  return (
    <section>
      <h2>{t('telling')}</h2>
      <div className="stack">
        <Card
          title={t('putLive')}
          actions={
            <>
              <Button look="primary" size="small">
                {t('yes')}
              </Button>
              <Button look="ghost" size="small">
                {t('notNow')}
              </Button>
            </>
          }
        >
          <p className="muted">{t('putLiveText')}</p>
        </Card>
        <Fold summary={t('details')} open>
          <p>{t('detailsText')}</p>
        </Fold>
      </div>
    </section>
  );
}

export function ErrorsExample() {
  const t = useT(galleryMessages);
  return (
    <section>
      <h2>{t('error')}</h2>
      <ErrorNotice
        error={friendlyError(new Error('connect ECONNREFUSED 127.0.0.1:443'))}
        action={<LinkButton>{t('tryAgain')}</LinkButton>}
      />
    </section>
  );
}

export function Empty() {
  const t = useT(galleryMessages);
  return (
    <section>
      <h2>{t('empty')}</h2>
      <EmptyState title={t('nothingDeleted')} />
    </section>
  );
}

export function Loading() {
  const t = useT(galleryMessages);
  return (
    <section>
      <h2>{t('loading')}</h2>
      <div className="stack">
        <SideListSkeleton label={t('loadingCloud')} />
        <RestoreSkeleton label={t('loadingCloud')} />
      </div>
    </section>
  );
}

export function Mascots() {
  const t = useT(galleryMessages);
  return (
    <section>
      <h2>{t('boat')}</h2>
      <div className="line">
        <figure>
          <Mascot size={72} />
          <small>{t('idle')}</small>
        </figure>
        <figure>
          <Mascot size={72} working />
          <small>{t('working')}</small>
        </figure>
        <figure>
          <Mascot size={72} gulping />
          <small>{t('gulping')}</small>
        </figure>
      </div>
      <div className="line">
        <Mascot size={56} />
        <Mascot size={44} energy={0.62} />
        <Mascot size={40} />
        <Mascot size={28} />
        <Mascot size={20} />
      </div>
    </section>
  );
}

export function ValuesTable() {
  const t = useT(galleryMessages);
  const records = [
    ['TXT', '_tova', 'tova-site=7c41e09b5a2f4d0c93b8'],
    ['CNAME', 'www', 'kiln-street.sites.tova.site'],
  ];
  return (
    <section>
      <h2>{t('table')}</h2>
      <Table>
        <thead>
          <tr>
            <th>{t('type')}</th>
            <th>{t('name')}</th>
            <th className="most">{t('value')}</th>
            <th />
          </tr>
        </thead>
        <tbody>
          {records.map(([type, name, value]) => (
            <tr key={type}>
              <td>{type}</td>
              <td>
                <code>{name}</code>
              </td>
              <td className="most">
                <code>{value}</code>
              </td>
              <td>
                <LinkButton>{t('copy')}</LinkButton>
              </td>
            </tr>
          ))}
        </tbody>
      </Table>
    </section>
  );
}

export function StatesTable() {
  const t = useT(galleryMessages);
  return (
    <section>
      <h2>{t('states')}</h2>
      <Table>
        <thead>
          <tr>
            <th>{t('version')}</th>
            <th className="most">{t('state')}</th>
            <th>{t('when')}</th>
          </tr>
        </thead>
        <tbody>
          <tr>
            <td>2.2 (15)</td>
            <td className="most">
              <State is="working">{t('building')}</State>
            </td>
            <td>14:05</td>
          </tr>
          <tr>
            <td>2.1 (14)</td>
            <td className="most">
              <State is="failed">{t('failed')}</State>
            </td>
            <td>13:52</td>
          </tr>
          <tr>
            <td>2.0 (13)</td>
            <td className="most">
              <State is="live">{t('inStore')}</State>
            </td>
            <td>10/2</td>
          </tr>
          <tr>
            <td>1.9 (12)</td>
            <td className="most">
              <State>{t('replaced')}</State>
            </td>
            <td>9/24</td>
          </tr>
        </tbody>
      </Table>
    </section>
  );
}

export function LedgerExample() {
  const t = useT(galleryMessages);
  return (
    <section>
      <h2>{t('ledger')}</h2>
      <Ledger>
        <LedgerRow icon="x" failed note={t('noDescriptionWhy')} end={<LinkButton>{t('fixIt')}</LinkButton>}>
          {t('noDescription')}
        </LedgerRow>
        <LedgerRow icon="tick" end={<Caret />}>
          {t('nothingFound')}
        </LedgerRow>
      </Ledger>
    </section>
  );
}
