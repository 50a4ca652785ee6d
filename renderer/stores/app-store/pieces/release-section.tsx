import { type ReactNode, useEffect, useState } from 'react';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { Button } from '../../../ui/controls/button.tsx';
import { classes } from '../../../ui/controls/classes.ts';
import { SpinnerLine } from '../../../ui/controls/tide.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { Failure } from '../../../ui/notices/failure.tsx';
import { Sign } from '../../../ui/signs/sign.tsx';
import { MissingLine, type StepAction } from './release-step.tsx';

interface ReleaseSectionProps {
  title: string;
  desc?: ReactNode;
  missing?: readonly string[];
  /** Shown while it is folded. */
  summary?: string;
  done: boolean;
  /** Although it is done. */
  startsOpen?: boolean;
  locked?: boolean;
  /** What is being done in it. */
  busy?: string;
  save?: StepAction;
  note?: ReactNode;
  error?: string;
  children?: ReactNode;
}

/** A part of the listing. It opens when it needs somebody or is at work, and never closes by itself. */
export function ReleaseSection(section: ReleaseSectionProps) {
  const t = useT(releaseMessages);
  const { title, desc, missing, summary, done, locked, busy, save, note, error = '', children } = section;
  const [open, setOpen] = useState(!done || Boolean(section.startsOpen));
  useEffect(() => {
    if (!done || busy || error) setOpen(true);
  }, [done, busy, error]);
  return (
    <section className={classes('iosr-sec', done && 'done')} aria-label={title}>
      <button type="button" className="iosr-sec-head" aria-expanded={open} onClick={() => setOpen(!open)}>
        <Sign is={busy ? 'working' : done ? 'passed' : 'empty'} />
        <b>{title}</b>
        <span className="iosr-sec-sum">
          {!open && summary}
          {!done && <MissingLine missing={missing} />}
        </span>
        <span className="iosr-sec-toggle">{t(open ? 'iosr.fold' : locked ? 'iosr.view' : 'iosr.edit')}</span>
      </button>
      {/* it stays in the page, so that folding loses nothing that was typed */}
      <div className="iosr-body" hidden={!open}>
        {desc && <p className="muted">{desc}</p>}
        {busy && <SpinnerLine>{busy}</SpinnerLine>}
        {children}
        {note && <p className="remark">{note}</p>}
        <Failure error={error} />
        {save && (
          <div className="iosr-foot">
            <Button size="small" busy={save.busy} disabled={save.disabled} onClick={() => save.run()}>
              {save.label}
            </Button>
          </div>
        )}
      </div>
    </section>
  );
}
