import { useEffect, useState } from 'react';
import type { PublishPlatform, StackCandidate } from '../../../shared/records/product-code.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import type { StagedImport } from '../../../shared/records/publishing/publishing.ts';
import { dropHandoff, peekHandoff } from '../../new-project/handoff.ts';
import { velmora } from '../../ui/bridge.ts';
import { useAction } from '../../ui/hooks/use-action.ts';
import { useStoppable } from '../../ui/stopping/use-stoppable.ts';
import { emptySigningAnswers, signingPlan } from '../signing/signing-plan.ts';
import { emptyImportForm, type ImportForm, type ImportOrigin, importSource } from './import-form.ts';
import {
  availableTargets,
  missingToFinish,
  pickCandidate,
  preferTargets,
  toggleTarget,
} from './import-targets.ts';

export interface WizardOptions {
  onCreated(project: ProjectRecord): unknown;
  origin?: ImportOrigin;
  /** What a product's targets are narrowed to at first. */
  preferred?: readonly PublishPlatform[];
}

export type ImportWizardModel = ReturnType<typeof usePublishWizard>;

interface Staging extends StagedImport {
  appRoot?: string;
  /** Making the product failed, perhaps because the copy is gone: the first step stages anew. */
  refused?: true;
}

/** Brings an existing product in: where it is, where it is to go, and what was found. */
export function usePublishWizard({ onCreated, origin = 'repo', preferred = [] }: WizardOptions) {
  const [step, setStep] = useState(1);
  const [form, keepForm] = useState<ImportForm>(() => {
    const folder = peekHandoff().publish;
    return folder ? { ...emptyImportForm, origin: 'folder', folder } : { ...emptyImportForm, origin };
  });
  useEffect(() => dropHandoff('publish'), []);
  const [prepared, setPrepared] = useState<Staging>();
  const [targets, setTargets] = useState<PublishPlatform[]>([]);
  const [signing, setSigning] = useState(emptySigningAnswers);
  const [typedName, setName] = useState<string>();
  const name = typedName ?? prepared?.suggestedName ?? '';
  const candidate = prepared && pickCandidate(prepared.candidates, prepared.appRoot);
  const source = importSource(form);

  function discard(): void {
    // A copy that stays behind only takes room.
    if (prepared) velmora.publishDiscard(prepared.token).catch(() => {});
    setPrepared(undefined);
  }

  const offerTargets = (chosen: StackCandidate) =>
    setTargets(preferTargets(availableTargets(chosen), preferred));

  const { untilStopped, stop } = useStoppable();
  const prepare = useAction(async () => {
    if (!source) return;
    discard();
    const staged = await untilStopped(() => velmora.publishPrepare(source));
    if (!staged) return;
    setPrepared(staged);
    setName((typed) => typed || undefined);
    const only = pickCandidate(staged.candidates);
    if (!only) return;
    offerTargets(only);
    setStep(2);
  });

  const create = useAction(async () => {
    if (!prepared || !candidate) return;
    const request = {
      token: prepared.token,
      name,
      appRoot: candidate.appRoot,
      targets,
      androidSigning: signingPlan(signing),
    };
    const project = await velmora.publishCreate(request).catch((failure) => {
      setPrepared({ ...prepared, refused: true });
      throw failure;
    });
    await onCreated(project);
  });

  function missingToGoOn() {
    if (step > 1) return targets.length > 0 ? undefined : 'pubw.needTarget';
    if (prepared) return candidate ? undefined : 'pubw.needRoot';
    return source ? undefined : 'pubw.needSource';
  }

  return {
    step,
    form,
    prepared,
    candidate,
    targets,
    signing,
    setSigning,
    name,
    setName,
    discard,
    preparing: prepare.busy,
    stopPreparing: stop,
    creating: create.busy,
    busy: prepare.busy || create.busy,
    err: prepare.error || create.error,
    /** Why `next` can't be, and why `finish` can't. */
    beforeNext: missingToGoOn(),
    beforeFinish: missingToFinish(targets, signing, name),
    /** What was staged is of the form as it was. */
    setForm(fields: Partial<ImportForm>): void {
      discard();
      prepare.clearError();
      keepForm((now) => ({ ...now, ...fields }));
    },
    chooseRoot(appRoot: string): void {
      const chosen = prepared && pickCandidate(prepared.candidates, appRoot);
      if (!chosen) return;
      setPrepared({ ...prepared, appRoot });
      offerTargets(chosen);
    },
    toggle: (target: PublishPlatform) => setTargets(toggleTarget(targets, target, candidate)),
    next: () => (step > 1 || (candidate && !prepared.refused) ? setStep(step + 1) : prepare.run()),
    prev(): void {
      create.clearError();
      setStep(Math.max(1, step - 1));
    },
    finish: () => create.run(),
  } as const;
}
