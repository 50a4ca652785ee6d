import type { ReactNode } from 'react';
import type {
  AcceptanceResult,
  AssistantMessage,
  CheckKind,
  TurnCheck,
} from '../../../../shared/records/chat-message.ts';
import { turnMessages } from '../../../messages/turn/turn-messages.ts';
import { workspaceMessages } from '../../../messages/workspace/workspace-messages.ts';
import { LinkButton } from '../../../ui/controls/button.tsx';
import { Fold } from '../../../ui/controls/fold.tsx';
import { Icon } from '../../../ui/icons/icon.tsx';
import { useT } from '../../../ui/language/locale.ts';
import type { PreviewError } from '../../state/endpoint.ts';

interface TurnDetailsProps {
  message: AssistantMessage;
  errors: readonly PreviewError[];
  /** The person has asked for the details already, so they need no fold of their own. */
  open: boolean;
  onDismissErrors: () => void;
}

export function TurnDetails({ message, errors, open, onDismissErrors }: TurnDetailsProps) {
  const t = useT(turnMessages);
  const checks =
    message.checks?.flatMap(({ kind, ...check }) => (kind === 'acceptance' ? [] : [{ kind, ...check }])) ??
    [];
  if (checks.length === 0 && !message.acceptance && errors.length === 0) return null;
  const details = (
    <div className="turn-details">
      <ul className="checks">
        {checks.map((check) => (
          <CheckLine key={check.kind} check={check} />
        ))}
      </ul>
      {message.acceptance && <AcceptanceSummary result={message.acceptance} />}
      {errors.length > 0 && (
        <div className="turn-errors">
          <b>{t('turn.previewErrors')}</b>
          <LinkButton look="quiet" onClick={onDismissErrors}>
            {t('turn.ignore')}
          </LinkButton>
          <pre className="output">{errors.map(({ path, message }) => `${path}  ${message}`).join('\n')}</pre>
        </div>
      )}
    </div>
  );
  return open ? details : <Fold summary={t('turn.details')}>{details}</Fold>;
}

function Finding(line: { ok: boolean; name: string; results: (string | false)[]; children: ReactNode }) {
  return (
    <li className={line.ok ? 'ok' : 'fail'}>
      <Icon name={line.ok ? 'tick' : 'alert'} />
      <span>{line.name}</span>
      <span className="result">{line.results.filter(Boolean).join(' · ')}</span>
      {line.children}
    </li>
  );
}

/** The flows have a summary of their own. */
type ListedCheck = TurnCheck & { kind: Exclude<CheckKind, 'acceptance'> };

function CheckLine({ check: { kind, ok, repaired, count = 0, extra = 0, output } }: { check: ListedCheck }) {
  const t = useT(turnMessages);
  const failure = kind === 'review' || kind === 'hygiene' ? 'issues' : 'fail';
  const state = ok ? (repaired ? 'repaired' : 'ok') : failure;
  const results = [
    t(`turn.state.${state}`, { count }),
    extra > 0 && kind === 'preview' && ok && t('turn.clicks', { count: extra }),
    extra > 0 && kind === 'tests' && t('turn.skipped', { count: extra }),
  ];
  return (
    <Finding ok={ok} name={t(`turn.check.${kind}`, { count })} results={results}>
      {!ok && output && <pre className="output">{output}</pre>}
    </Finding>
  );
}

function AcceptanceSummary({ result }: { result: AcceptanceResult }) {
  const t = useT(workspaceMessages);
  return (
    <Fold className="acceptance" summary={`${t('acceptance.title')} · ${t(`acceptance.${result.status}`)}`}>
      <p className="faint">{t('acceptance.scope')}</p>
      <ul className="checks">
        {result.flows.map(({ name, status, checks, detail, cause, step = 0 }) => (
          <Finding
            key={name}
            ok={status === 'passed'}
            name={name}
            results={[t(`acceptance.${status}`), checks > 0 && t('acceptance.checks', { n: checks })]}
          >
            {cause && <p className="faint">{t(`acceptance.cause.${cause}`, { step })}</p>}
            {!cause && detail && <pre className="output">{detail}</pre>}
          </Finding>
        ))}
      </ul>
    </Fold>
  );
}
