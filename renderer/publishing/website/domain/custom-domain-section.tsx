import { useState } from 'react';
import type { DomainState } from '../../../../shared/bridge/areas/cloud.ts';
import type { CloudApp } from '../../../../shared/records/publishing/cloud-app.ts';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { Button, LinkButton } from '../../../ui/controls/button.tsx';
import { TextField } from '../../../ui/controls/field.tsx';
import { SpinnerLine } from '../../../ui/controls/tide.tsx';
import { Icon } from '../../../ui/icons/icon.tsx';
import { clockTime } from '../../../ui/labels/dates.ts';
import { useT } from '../../../ui/language/locale.ts';
import { CopyLink, OutsideLink } from '../../../ui/links/outside-links.tsx';
import { Table } from '../../../ui/lists/ledger.tsx';
import { Pill } from '../../../ui/lists/marks.tsx';
import { confirm } from '../../../ui/modal/confirm.tsx';
import { Failure } from '../../../ui/notices/failure.tsx';
import { domainSteps, isDomainReady } from './domain-steps.ts';
import { type Domain, useDomain } from './use-domain.ts';

interface CustomDomainSectionProps {
  projectId: string;
  /** The project has a cloud app. */
  published: boolean;
  onApp(app: CloudApp): void;
  onGoPublish(): void;
}

export function CustomDomainSection({ projectId, published, onApp, onGoPublish }: CustomDomainSectionProps) {
  const t = useT(releaseMessages);
  const state = useDomain(projectId, published, onApp);
  if (state.loading) return <SpinnerLine>{t('domain.loading')}</SpinnerLine>;
  return (
    <>
      <p className="muted">{t('domain.intro')}</p>
      {!published && (
        <div className="spread">
          <p>{t('domain.needPublish')}</p>
          <Button size="small" look="primary" onClick={onGoPublish}>
            {t('domain.goPublish')}
          </Button>
        </div>
      )}
      {state.domain ? (
        <Bound state={state} domain={state.domain} />
      ) : (
        <BindForm state={state} disabled={!published} />
      )}
    </>
  );
}

function BindForm({ state: { busy, error, bind }, disabled }: { state: Domain; disabled: boolean }) {
  const t = useT(releaseMessages);
  const [typed, setTyped] = useState('');
  return (
    <form
      className="stack"
      onSubmit={(event) => {
        event.preventDefault();
        bind(typed);
      }}
    >
      <TextField
        label={t('domain.input')}
        help={t('domain.inputHint')}
        placeholder="www.example.com"
        spellCheck={false}
        value={typed}
        disabled={disabled || busy}
        onChange={(event) => setTyped(event.target.value.trim().toLowerCase())}
      />
      <Failure error={error} />
      <div className="spread">
        <span />
        <Button type="submit" size="small" look="primary" busy={busy} disabled={disabled || !typed}>
          {t('domain.bind')}
        </Button>
      </div>
    </form>
  );
}

function Bound({ state, domain }: { state: Domain; domain: DomainState }) {
  const t = useT(releaseMessages);
  const { busy, checkedAt } = state;
  const ready = isDomainReady(domain);
  const address = `https://${domain.domain}`;
  const askUnbind = async () => {
    const question = { title: t('domain.unbindTitle'), body: t('domain.unbindBody'), ok: t('domain.unbind') };
    if (await confirm({ ...question, danger: true })) state.unbind();
  };
  return (
    <>
      <div className="spread">
        <OutsideLink className="cut" href={address}>
          {address}
        </OutsideLink>
        <Pill tone={ready ? 'success' : 'attention'}>
          {t(ready ? 'domain.statusReady' : 'domain.statusPending')}
        </Pill>
      </div>
      {ready ? <Records records={domain.records} /> : <StepList domain={domain} />}
      <small className="faint">
        {t(ready ? 'domain.readyHint' : 'domain.waitHint')}
        <br />
        {!ready && checkedAt && t('domain.lastChecked', { time: clockTime(checkedAt) })}
      </small>
      <Failure error={state.error} />
      <div className="spread">
        <LinkButton look="danger" disabled={busy} onClick={askUnbind}>
          {t('domain.unbind')}
        </LinkButton>
        {!ready && (
          <Button size="small" look="primary" busy={busy} onClick={state.refresh}>
            {t('domain.refresh')}
          </Button>
        )}
      </div>
    </>
  );
}

function StepList({ domain }: { domain: DomainState }) {
  const t = useT(releaseMessages);
  return (
    <ol className="stack domain-steps">
      {domainSteps(domain).map(({ key, state, records }, index) => (
        <li key={key} className={state} aria-current={state === 'now' ? 'step' : undefined}>
          <span className="mark">{state === 'done' ? <Icon name="tick" /> : index + 1}</span>
          <div>
            <h5>{t(`domain.${key}Title`)}</h5>
            <p className="muted">{t(state === 'done' ? `domain.${key}Done` : `domain.${key}Desc`)}</p>
            {state !== 'done' && <Records records={records} />}
          </div>
        </li>
      ))}
    </ol>
  );
}

function Records({ records }: Pick<DomainState, 'records'>) {
  const t = useT(releaseMessages);
  return (
    <Table className="dns-records">
      <thead>
        <tr>
          <th>{t('domain.recType')}</th>
          <th>{t('domain.recName')}</th>
          <th className="most">{t('domain.recValue')}</th>
          <th aria-label={t('common.copy')} />
        </tr>
      </thead>
      <tbody>
        {records.map(({ type, name, value }) => (
          <tr key={`${type} ${name} ${value}`}>
            <td>{type}</td>
            <td>
              <code>{name}</code>
            </td>
            <td className="most" title={value}>
              <code>{value}</code>
            </td>
            <td>
              <CopyLink text={value} />
            </td>
          </tr>
        ))}
      </tbody>
    </Table>
  );
}
