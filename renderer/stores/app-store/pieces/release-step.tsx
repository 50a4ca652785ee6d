import '../../../ui/lists/lines.css';
import '../../pieces/release.css';
import './pieces.css';
import type { ReactNode } from 'react';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { Button } from '../../../ui/controls/button.tsx';
import { listed } from '../../../ui/labels/listed.ts';
import { useT } from '../../../ui/language/locale.ts';
import { Failure } from '../../../ui/notices/failure.tsx';

export interface StepAction {
  label: string;
  busy?: boolean;
  disabled?: boolean;
  run(): unknown;
}

interface ReleaseStepProps {
  desc: ReactNode;
  missing?: readonly string[];
  /** Has Tova do the work; `busy` says what it is doing. */
  auto?: Omit<StepAction, 'busy'> & { busy?: string; quiet?: boolean };
  next?: StepAction & { quiet?: boolean };
  /** In the foot, left of the button. */
  standing?: ReactNode;
  note?: ReactNode;
  error?: string;
  children?: ReactNode;
}

export function MissingLine({ missing = [] }: { missing?: readonly string[] }) {
  const t = useT(releaseMessages);
  if (missing.length === 0) return null;
  return <span className="iosr-missing">{t('iosr.missing', { list: listed(missing) })}</span>;
}

/** One step of the release: what it is about, its work, and in the foot the button that leads on. */
export function ReleaseStep({
  desc,
  missing,
  auto,
  next,
  standing,
  note,
  error = '',
  children,
}: ReleaseStepProps) {
  return (
    <section className="iosr-step">
      <div className="iosr-lead">
        <p>{desc}</p>
        <MissingLine missing={missing} />
        {auto && (
          <Button
            look={auto.quiet ? 'plain' : 'primary'}
            icon="sparkles"
            busy={Boolean(auto.busy)}
            disabled={auto.disabled}
            onClick={() => auto.run()}
          >
            {auto.busy || auto.label}
          </Button>
        )}
      </div>
      <div className="iosr-body">
        {children}
        {note && <p className="remark">{note}</p>}
        <Failure error={error} />
      </div>
      {next && (
        <div className="foot iosr-foot">
          <div>{standing}</div>
          <Button
            look={(auto && !auto.quiet) || next.quiet ? 'plain' : 'primary'}
            busy={next.busy}
            disabled={next.disabled}
            onClick={() => next.run()}
          >
            {next.label}
          </Button>
        </div>
      )}
    </section>
  );
}
