import { within } from '../../../../common/waiting/within.ts';
import type { AppleBindState } from '../../../../shared/bridge/areas/release/app-store.ts';
import type {
  AppleCredential,
  StoreCredential,
} from '../../../../shared/records/publishing/store-account.ts';
import { CloudError, messageOf } from '../../../operations/errors.ts';
import { isAppleId } from '../sign-token.ts';
import { AscBindError, type BindCode } from './bind-error.ts';
import type { KeyMaterial, OnKeyStep, Unsaved } from './generate-key.ts';

export type BindResult =
  { ok: true; team: string } | { ok: false; canceled: boolean; code: BindCode; message: string };

export interface BindNeeds {
  send(state: AppleBindState): void;
  listCreds(): Promise<Pick<StoreCredential, 'platform' | 'mine'>[]>;
  saveApple(credential: AppleCredential): Promise<unknown>;
  generate(onStep: OnKeyStep, signal: AbortSignal, unsaved: Unsaved): Promise<KeyMaterial>;
}

const answerLimitMs = 30 * 60_000;

/** Binds the person's own Apple account: one run at a time, whether the window or the agent began it. */
export class AppleBindFlow {
  readonly #needs: BindNeeds;
  #state: AppleBindState = { step: 'idle' };
  #running: { result: Promise<BindResult>; stop: AbortController } | undefined;
  #question: PromiseWithResolvers<BindAnswer> | undefined;
  /** Apple hands a key out once, so a run that ends early leaves its key to the next. */
  #unsaved: Unsaved = {};

  constructor(needs: BindNeeds) {
    this.#needs = needs;
  }

  get state(): AppleBindState {
    return this.#state;
  }

  /** A run that is cut off may lose its key. */
  get running(): boolean {
    return this.#running !== undefined;
  }

  /** Joins the run that is going on. Never rejects. */
  start(): Promise<BindResult> {
    if (!this.#running) {
      const stop = new AbortController();
      const result = this.#run(stop.signal)
        .catch((error: unknown) => this.#fail(error))
        .finally(() => {
          this.#running = undefined;
          this.#question = undefined;
        });
      this.#running = { result, stop };
    }
    return this.#running.result;
  }

  respond(answer: BindAnswer): void {
    this.#question?.resolve(answer);
  }

  cancel(): void {
    this.#running?.stop.abort();
  }

  async #run(signal: AbortSignal): Promise<BindResult> {
    this.#set({ step: 'login' });
    const keys = await this.#needs.generate((step) => this.#set({ step }), signal, this.#unsaved);
    // An account that was bound before has its contact in the cloud.
    const known = await this.#needs.listCreds().catch(() => []);
    const needsPhone = !known.some(({ platform, mine }) => platform === 'apple' && mine);
    const complete = !needsPhone && keys.teamId;
    const answer = complete || signal.aborted ? {} : await this.#ask(keys, needsPhone, signal);
    if (!answer || signal.aborted) throw new AscBindError('canceled', 'asc.canceled');

    const credential = credentialOf(keys, answer, needsPhone);
    const { team } = keys.session;
    this.#set({ step: 'binding', team });
    await this.#needs.saveApple(credential);
    this.#unsaved = {};
    this.#set({ step: 'done', team });
    return { ok: true, team };
  }

  #ask({ session, teamId }: KeyMaterial, phone: boolean, signal: AbortSignal) {
    const { firstName, lastName, email, team } = session;
    const name = [firstName, lastName].filter(Boolean).join(' ');
    this.#question = Promise.withResolvers();
    this.#set({ step: 'ask', team, ask: { phone, teamId: !teamId, name, email } });
    return within(answerLimitMs, this.#question.promise, signal);
  }

  #fail(error: unknown): BindResult {
    const code = codeOf(error);
    const message = messageOf(error);
    const canceled = code === 'canceled';
    this.#set(canceled ? { step: 'canceled' } : { step: 'failed', code, error: message });
    return { ok: false, canceled, code, message };
  }

  #set(state: AppleBindState): void {
    this.#state = state;
    this.#needs.send(state);
  }
}

function codeOf(error: unknown): BindCode {
  if (error instanceof AscBindError) return error.code;
  return error instanceof CloudError && error.code === 'asc_cert_limit' ? 'cert_limit' : 'bind_failed';
}

export interface BindAnswer {
  phone?: string;
  teamId?: string;
}

/** What the cloud keeps of an account. Throws when an answer that was needed won't do. */
function credentialOf(keys: KeyMaterial, answer: BindAnswer, needsPhone: boolean): AppleCredential {
  const phone = answer.phone?.trim() ?? '';
  if (needsPhone && !/^\+?[\d ()-]{6,24}$/.test(phone)) throw new AscBindError('bind_failed', 'asc.badPhone');
  const teamId = keys.teamId ?? answer.teamId?.trim().toUpperCase();
  if (!isAppleId(teamId)) throw new AscBindError('bind_failed', 'asc.badTeamId');

  const { firstName, lastName, email } = keys.session;
  const name = firstName || lastName;
  return {
    key_id: keys.keyId,
    issuer_id: keys.issuerId,
    team_id: teamId,
    p8: keys.p8,
    ...(needsPhone && {
      ...(name && { contact_first_name: name, contact_last_name: lastName || firstName }),
      contact_phone: phone,
      ...(email && { contact_email: email }),
    }),
  };
}
