import { readFileSync } from 'node:fs';
import type { WindowsOptions } from '../windows.ts';

/** What each kind of dialog is answered with. `false`: cancelled. */
interface AnswerOf {
  /** Paths. */
  open: string[] | false;
  /** A path. */
  save: string | false;
  /** The index of a button. */
  ask: number | false;
  alert: boolean;
  confirm: boolean;
  beforeunload: boolean;
  prompt: string | false;
}
type Kind = keyof AnswerOf;

interface ScriptedAnswer {
  dialog: Kind;
  /** Answers only a dialog whose title or text contains it. */
  text?: string;
  answer: AnswerOf[Kind];
}

/**
 * Answers dialogs that nobody sees. The file is a JSON list such as
 *
 *     [{ "dialog": "open", "text": "Choose a folder", "answer": ["/work/shop"] },
 *      { "dialog": "ask", "answer": 1 },
 *      { "dialog": "confirm", "answer": true }]
 *
 * Each dialog takes the first entry that fits it, and each entry serves once. A dialog without one is cancelled.
 */
export class ScriptedAnswers {
  readonly #left: ScriptedAnswer[];

  constructor(file?: string) {
    this.#left = file ? JSON.parse(readFileSync(file, 'utf8')) : [];
  }

  take<K extends Kind>(dialog: K, text: string): AnswerOf[K] | false {
    const index = this.#left.findIndex((one) => one.dialog === dialog && text.includes(one.text ?? ''));
    const [found] = index < 0 ? [] : this.#left.splice(index, 1);
    console.log(`[dialogs] ${dialog} "${text}": ${found ? JSON.stringify(found.answer) : 'nobody answers'}`);
    return found ? (found.answer as AnswerOf[K]) : false;
  }

  /** For `alert`, `confirm` and `prompt` of a page. */
  readonly answerPage: NonNullable<WindowsOptions['answerDialog']> = (kind, text) => this.take(kind, text);
}
