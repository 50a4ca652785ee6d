import type { ReactNode } from 'react';
import { publishMessages } from '../../../../shared/messages/publish/publish-messages.ts';
import { readyBuildOf } from '../../../../shared/release/store-rows.ts';
import { isPlaySetupStep } from '../../../../shared/release/store-steps.ts';
import { Button, LinkButton } from '../../../ui/controls/button.tsx';
import { listed } from '../../../ui/labels/listed.ts';
import { useT } from '../../../ui/language/locale.ts';
import { Says } from '../../../ui/signs/sign.tsx';
import { isOtherVersion, isSubmittedOk, type StepFacts } from './next-step-of.ts';

interface CodeNoteProps {
  facts: StepFacts;
  disabled: boolean;
  /** Another step has the filled button. */
  plain: boolean;
  onBuild(): void;
}

/** The project has changed since its build. */
export function StaleBuildNote({ facts: { board, status }, ...button }: CodeNoteProps) {
  const t = useT(publishMessages);
  const { os, codeAhead: n, who, step } = status;
  const build = readyBuildOf(board, os);
  if (!build || !n || board.newCommits || isOtherVersion(board, build)) return null;
  const commits = build.commit && {
    old: build.commit.sha.slice(0, 7),
    now: board.head?.sha.slice(0, 7) ?? '',
  };
  return (
    <BuildAgain
      {...button}
      urgent={who === 'you' && !isPlaySetupStep(os, step)}
      title={commits ? t('pubb.staleBuild', { n, ...commits }) : t('pubb.staleBuildSince', { n })}
      note={os === 'ios' && t('pubb.staleBuildIosAfter')}
    />
  );
}

/** The repository has moved on since a build that the store took. */
export function NewCodeNote({ facts, ...button }: CodeNoteProps) {
  const t = useT(publishMessages);
  const n = facts.board.newCommits;
  if (!n || !isSubmittedOk(facts)) return null;
  return <BuildAgain {...button} urgent title={t('pubb.newCodeLater', { n })} />;
}

/** The repository has moved on, but not in this app's folder. */
export function SharedCodeNote({ facts: { board }, disabled, onBuild }: CodeNoteProps) {
  const t = useT(publishMessages);
  if (board.newCommits || !board.sharedCommits) return null;
  return (
    <p className="remark">
      {t('pubb.sharedCommits', { n: board.sharedCommits, paths: listed(board.sharedPaths) })}{' '}
      <LinkButton disabled={disabled} onClick={onBuild}>
        {t('pubb.buildAnywayNew')}
      </LinkButton>
    </p>
  );
}

interface BuildAgainProps extends Omit<CodeNoteProps, 'facts'> {
  urgent: boolean;
  title: string;
  note?: ReactNode;
}

function BuildAgain({ urgent, plain, disabled, onBuild, ...words }: BuildAgainProps) {
  const t = useT(publishMessages);
  return (
    <Says sign={urgent ? 'due' : 'half'} {...words}>
      <Button look={urgent && !plain ? 'primary' : 'plain'} disabled={disabled} onClick={onBuild}>
        {t('pubb.buildNew')}
      </Button>
    </Says>
  );
}
