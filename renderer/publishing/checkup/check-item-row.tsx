import { publishMessages } from '../../../shared/messages/publish/publish-messages.ts';
import type { CheckAction, CheckItem } from '../../../shared/records/publishing/publish-board.ts';
import { Icon } from '../../ui/icons/icon.tsx';
import { useT } from '../../ui/language/locale.ts';
import { usePrivacyPolicyFix } from './privacy/privacy-policy-fix.tsx';
import { useAgentFix } from './remedies/agent-fix.tsx';
import { useDeclarationFix } from './remedies/declaration-fix.tsx';
import { AtWork } from './remedies/how-to.tsx';
import {
  useBlockPermissionsFix,
  useEnvKeysFix,
  useIconFix,
  useTabletOffFix,
} from './remedies/one-click-fixes.tsx';
import { usePaymentsNoteFix } from './remedies/payments-note-fix.tsx';
import { type Remedy, type RemedyProps, usesOneClickFix } from './remedy.ts';

const oneClickFixes: Record<CheckAction, (props: RemedyProps) => Remedy> = {
  blockPermissions: useBlockPermissionsFix,
  permissionDeclaration: useDeclarationFix,
  tabletOff: useTabletOffFix,
  pickIcon: useIconFix,
  reviewNote: usePaymentsNoteFix,
  openEnv: useEnvKeysFix,
};

export function CheckItemRow({ fixing, ...row }: RemedyProps & { fixing: boolean }) {
  const t = useT(publishMessages);
  const { item } = row;
  const action = usesOneClickFix(item, row.tova) && item.fix?.action;
  if (fixing)
    return <CheckItemShell {...row} panel={null} actions={<AtWork>{t('pubb.fixingItem')}</AtWork>} />;
  if (action) return <Remedied key={action} {...row} useRemedy={oneClickFixes[action] ?? useEnvKeysFix} />;
  if (item.id === 'common.privacyPolicy' && item.status !== 'skip') {
    return <Remedied key="privacy" {...row} useRemedy={usePrivacyPolicyFix} />;
  }
  return (
    <Remedied key="agent" {...row} useRemedy={useAgentFix} terse={item.status === 'pass' && !item.waived} />
  );
}

/** Another remedy needs another `key`, since each has hooks of its own. */
function Remedied({
  useRemedy,
  ...row
}: RemedyProps & { useRemedy: (props: RemedyProps) => Remedy; terse?: boolean }) {
  return <CheckItemShell {...row} {...useRemedy(row)} />;
}

const signs = { failed: 'x', waits: 'alert', passed: 'tick' } as const;

function toneOf({ status, severity }: CheckItem) {
  if (status === 'fail') return severity === 'block' ? 'failed' : 'waits';
  return status === 'pass' ? 'passed' : undefined;
}

function CheckItemShell({ item, terse, actions, panel }: RemedyProps & Remedy & { terse?: boolean }) {
  const tone = toneOf(item);
  return (
    <li className={tone} data-check={item.id}>
      <span className="mark">{tone ? <Icon name={signs[tone]} /> : '–'}</span>
      <div className="check-words">
        <b>{item.title}</b>
        {!terse && item.detail && <small>{item.detail}</small>}
      </div>
      <div className="check-actions">{actions}</div>
      <div className="check-panel">{panel}</div>
    </li>
  );
}
