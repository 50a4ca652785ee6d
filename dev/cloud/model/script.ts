import { sleep } from '../../../common/waiting/sleep.ts';
import type { Holds } from '../control/holds.ts';
import { defaultAnswer } from './default-answers.ts';
import type { ModelAnswer, ModelCall, Piece } from './exchange.ts';

export type { ModelAnswer, ModelCall, Piece };

/** Which calls a rule is for; what is not given fits every call. */
export interface ModelCondition {
  /** The prompt's kind: `system` for turns of the agent, `review`, `describe` and so on. */
  kind?: string;
  /** The scenario hint of the turn. */
  scenario?: string;
  project?: string;
  model?: string;
  /** 0 for the first call after the person's words, 1 after its tools have answered. */
  step?: number;
  /** Found in the newest words of the person, or of whoever asks. */
  text?: string;
}

export interface ModelRule {
  when?: ModelCondition;
  /** Given one after another, one for each call. */
  answers: ModelAnswer[];
  /** Begins again after the last answer. */
  repeat?: boolean;
}

/** The model that answers when no real one is connected. */
export class ModelScript {
  readonly #holds: Holds;
  #rules: { rule: ModelRule; next: number }[] = [];

  constructor(holds: Holds) {
    this.#holds = holds;
  }

  add(rules: ModelRule[]) {
    this.#rules.push(...rules.map((rule) => ({ rule, next: 0 })));
  }

  forget() {
    this.#rules = [];
  }

  answerTo(call: ModelCall): ModelAnswer {
    const entry = this.#rules.find(
      ({ rule, next }) => fits(rule.when ?? {}, call) && (rule.repeat || next < rule.answers.length),
    );
    const answer = entry?.rule.answers[entry.next++ % entry.rule.answers.length];
    return answer ?? defaultAnswer(call);
  }

  /** The texts of an answer, at its pace. */
  async *pieces(
    parts: Piece | Piece[] | undefined,
    pieceMs: number,
    gone: AbortSignal,
  ): AsyncGenerator<string> {
    const pieces = typeof parts === 'string' ? (parts.match(/\s*\S{1,12}/gu) ?? []) : [parts ?? []].flat();
    const rest = typeof parts === 'string' ? parts.slice(pieces.join('').length) : '';
    for (const piece of rest ? [...pieces, rest] : pieces) {
      if (gone.aborted) return;
      if (typeof piece === 'string') yield piece;
      else if ('hold' in piece) await this.#holds.wait(piece.hold, gone);
      const pause = typeof piece === 'object' && 'waitMs' in piece ? piece.waitMs : pieceMs;
      if (pause) await sleep(pause, gone).catch(() => {});
    }
  }
}

function fits(when: ModelCondition, call: ModelCall): boolean {
  const kind = call.prompt?.kind;
  return (
    (when.kind === undefined || when.kind === kind) &&
    (when.scenario === undefined || when.scenario === call.scenario) &&
    (when.project === undefined || when.project === call.project) &&
    (when.model === undefined || when.model === call.model) &&
    (when.step === undefined || when.step === call.step) &&
    (when.text === undefined || call.text.includes(when.text))
  );
}
