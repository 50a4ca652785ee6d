import './testflight.css';
import { useState } from 'react';
import type { TestersAdded, TestflightTester } from '../../../../shared/bridge/areas/release/app-store.ts';
import { publishMessages } from '../../../../shared/messages/publish/publish-messages.ts';
import { Button, LinkButton } from '../../../ui/controls/button.tsx';
import { TextArea } from '../../../ui/controls/field.tsx';
import { SpinnerLine } from '../../../ui/controls/tide.tsx';
import { Icon } from '../../../ui/icons/icon.tsx';
import { listed } from '../../../ui/labels/listed.ts';
import { useT } from '../../../ui/language/locale.ts';
import { LineFold } from '../../../ui/lists/line-fold.tsx';
import { Failure } from '../../../ui/notices/failure.tsx';
import { Says } from '../../../ui/signs/sign.tsx';
import { InstructionActs } from './instruction-acts.tsx';
import { addedText, testerStepStates } from './tester-rules.ts';
import { useTesters } from './use-testers.ts';

interface TestersPanelProps {
  projectId: string;
  /** Open, under the next step; else a fold that reads the list when first opened. */
  inline?: boolean;
  /** The product is somebody else's: the cloud tells its testers to the owner only. */
  viewOnly?: boolean;
  onChange?(): void;
}

export function TestflightTestersPanel({
  projectId,
  inline = false,
  viewOnly = false,
  onChange,
}: TestersPanelProps) {
  const t = useT(publishMessages);
  const [opened, setOpened] = useState(inline);
  const isRead = opened && !viewOnly;
  const list = useTesters(projectId, isRead, onChange);
  const { testers, readError } = list;
  const busy = list.busy || viewOnly;
  const content = (
    <div className="tft stack airy">
      {!inline && <p className="muted">{t('tft.intro')}</p>}
      {isRead && !testers && !readError && <SpinnerLine>{t('tft.loading')}</SpinnerLine>}
      <Failure error={readError}>
        <LinkButton onClick={list.refresh}>{t('pubb.retryLoad')}</LinkButton>
      </Failure>
      {testers && testers.length > 0 && (
        <ul className="lines" aria-label={t('tft.title')}>
          {testers.map(({ name, email, state }) => (
            <li key={email} className="line tft-row">
              <span>{name ? `${name} · ${email}` : email}</span>
              <TesterStepChips state={state} />
              <LinkButton look="quiet" disabled={busy} onClick={() => list.remove(email)}>
                {t('tft.remove')}
              </LinkButton>
            </li>
          ))}
        </ul>
      )}
      {testers && <TesterNextSteps {...{ projectId, testers, busy }} onRefresh={list.refresh} />}
      <div className="stack">
        <TextArea
          className="tft-input"
          rows={2}
          placeholder={t('tft.placeholder')}
          aria-label={t('tft.placeholder')}
          spellCheck={false}
          value={list.input}
          disabled={busy}
          onChange={({ target }) => list.setInput(target.value)}
        />
        <div className="acts">
          <Button look="primary" busy={list.adding} disabled={busy || !list.input.trim()} onClick={list.add}>
            {t(list.adding ? 'tft.adding' : 'tft.add')}
          </Button>
        </div>
        {list.added && <AddedNote added={list.added} />}
        <Failure error={list.error} />
      </div>
    </div>
  );
  if (inline) return content;
  return (
    <LineFold label={t('tft.title')} sum={testers && String(testers.length)} onToggle={() => setOpened(true)}>
      <div className="inside">{content}</div>
    </LineFold>
  );
}

function TesterStepChips({ state }: Pick<TestflightTester, 'state'>) {
  const t = useT(publishMessages);
  return (
    <span className="tft-steps" role="img" aria-label={t.word(`tft.state.${state}`)}>
      {testerStepStates(state).map((step, index) => (
        <span key={step.key} className={`tft-step ${step.state}`}>
          {step.state === 'done' ? <Icon name="tick" size={12} /> : <i>{index + 1}</i>}
          {t(`tft.step.${step.key}`)}
        </span>
      ))}
    </span>
  );
}

function AddedNote({ added }: { added: TestersAdded }) {
  const t = useT(publishMessages);
  const taken = addedText(added, t);
  return (
    <div className="stack" role="status">
      {taken && <Says sign="passed" title={taken} />}
      {added.bad.length > 0 && <Says sign="failed" title={t('tft.bad', { list: listed(added.bad) })} />}
    </div>
  );
}

interface NextStepsProps {
  projectId: string;
  testers: readonly TestflightTester[];
  busy: boolean;
  onRefresh(): void;
}

/** For those who haven't installed the app yet. */
function TesterNextSteps({ projectId, testers, busy, onRefresh }: NextStepsProps) {
  const t = useT(publishMessages);
  const invited = testers.filter(({ state }) => state === 'invited').length;
  if (invited === 0 && !testers.some(({ state }) => state === 'waiting')) return null;
  return (
    <div className="tft-next stack">
      <b>{t('tft.next.title')}</b>
      <ol className="numbered">
        {invited > 0 && <li>{t('tft.next.invited', { n: invited })}</li>}
        {invited > 0 && <li>{t('tft.next.joined')}</li>}
        <li>{t('tft.next.install')}</li>
      </ol>
      <InstructionActs projectId={projectId} mailLabel={t('tft.next.mail')} disabled={busy}>
        <LinkButton disabled={busy} onClick={onRefresh}>
          {t('tft.next.refresh')}
        </LinkButton>
      </InstructionActs>
    </div>
  );
}
