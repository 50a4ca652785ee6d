import type { ReactNode } from 'react';
import { publishMessages } from '../../../shared/messages/publish/publish-messages.ts';
import { classes } from '../../ui/controls/classes.ts';
import { Icon } from '../../ui/icons/icon.tsx';
import { useT } from '../../ui/language/locale.ts';
import { githubHost } from '../repo-url.ts';

/** A page of GitHub in a browser; with a `tip` its address is what matters. */
export function GuideWindow({
  path = '',
  tip,
  children,
}: {
  path?: string;
  tip?: string;
  children: ReactNode;
}) {
  return (
    <div className="drawn">
      <header>
        <i />
        <i />
        <i />
        <Spot tip={tip}>
          <Icon name="lock" size={12} />
          <span className="cut">{githubHost + path}</span>
        </Spot>
      </header>
      {children}
    </div>
  );
}

/** A piece of a drawn page; with a `tip` it is the one to act on. */
export const Spot = ({ tip, children }: { tip?: string; children: ReactNode }) => (
  <div className="drawn-row">
    <span className={classes('spot', tip && 'meant')}>{children}</span>
    {tip && <GuideTip>{tip}</GuideTip>}
  </div>
);

const GuideTip = ({ children }: { children: string }) => (
  <span className="drawn-tip">
    <Icon name="pointer" />
    {children}
  </span>
);

const DrawnChoice = ({ tip, children }: { tip?: string; children: string }) => (
  <Spot tip={tip}>
    <i className="ring" />
    {children}
  </Spot>
);

/** Tokens and apps are given their repositories in the same way. */
export function RepositoryAccess({ others, repo }: { others: string[]; repo: string }) {
  const t = useT(publishMessages);
  return (
    <>
      <b>Repository access</b>
      {others.map((choice) => (
        <DrawnChoice key={choice}>{choice}</DrawnChoice>
      ))}
      <DrawnChoice tip={t('pubw.mock.pick')}>Only select repositories</DrawnChoice>
      <Spot tip={t('pubw.mock.tickRepo')}>
        <span className="cut">{repo}</span>
        <Icon name="x" size={12} />
      </Spot>
    </>
  );
}
