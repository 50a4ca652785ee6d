import { asSpoken } from '../../http/language.ts';
import type { ModelAnswer, ModelCall } from '../exchange.ts';
import { factsOf, kindOf, type ProductKind, type ProjectFacts } from '../prompts/project-facts.ts';
import { firstPageFiles, isUntouched, pathsToRead, shortened } from './first-page.ts';
import { type Texts, texts } from './texts.ts';
import { isFinding, isQuestion, isResuming, isSmallTalk, isYes, languageOf, ownWords } from './words.ts';

interface Turn {
  facts: ProjectFacts;
  /** The message being answered. */
  words: string;
  /** What the product is to be, in the person's words; empty while they haven't said. */
  idea: string;
  say: Texts;
  /** What a tool has answered in this turn, at last. */
  resultOf(tool: string): string | undefined;
  resultsOf(tool: string): string[];
}

const calling = (name: string, input: object = {}): ModelAnswer => ({ tools: [{ name, input }] });
const ending = (say: Texts, text: string): ModelAnswer => ({ text: `${text}\n\n${say.connect}` });

/**
 * Walks the agent's road once without a model: a brief, the person's yes, a first page, the preview. It keeps nothing:
 * where it stands is read from the conversation.
 */
export function nextStep(call: ModelCall): ModelAnswer {
  const { prompt, history, turnStart } = call;
  const turn = readTurn(call);
  const { facts, say } = turn;
  if (isFinding(turn.words)) return ending(say, say.cannotRepair);
  const hasWalked = history.slice(0, turnStart).some(({ tool }) => tool === 'inspect_preview');
  if (!prompt || !call.hasTools || hasWalked || facts.scenario === 'ask') return ending(say, say.cannotDo);

  const kind = kindOf(prompt);
  if (kind === 'external' || facts.importedSource) return show(turn, say.leftAlone);
  const files = turn.resultOf('read_files');
  if (files === undefined) return calling('read_files', { paths: pathsToRead(kind) });
  if (!isUntouched(kind, files)) return show(turn, say.leftAlone);
  if (!turn.idea) return ending(say, say.tellMe);
  return agree(turn, kind) ?? build(turn, kind);
}

function readTurn({ prompt, history, turnStart }: ModelCall): Turn {
  const facts = prompt ? factsOf(prompt) : {};
  const words = ownWords(history[turnStart]?.text ?? '');
  const wishes = history
    .slice(0, turnStart + 1)
    .flatMap(({ role, text }) => (role === 'user' && !/^【(?:澄舟|用户在)/.test(text) ? ownWords(text) : []))
    .filter((said) => !isSmallTalk(said) && !isResuming(said));
  // "Can you make…?" is an idea; a later question is not.
  const latest = wishes.findLast((said, index) => index === 0 || !isQuestion(said)) ?? '';
  // Words that are agreed stay, whatever is said to take up a stopped turn.
  const saved = facts.brief && 'job' in facts.brief ? facts.brief.job : '';
  const agreed = wishes.findLast((said) => shortened(said, 200) === saved) ?? saved;
  const idea = saved && (isYes(words) || facts.brief?.status === 'confirmed') ? agreed : latest || saved;
  const resultsOf = (name: string) =>
    history.slice(turnStart).flatMap(({ tool, text }) => (tool === name ? [text] : []));
  return {
    facts,
    words,
    idea,
    say: texts[languageOf(wishes.at(-1) ?? saved, asSpoken(facts.uiLocale) ?? 'en')],
    resultsOf,
    resultOf: (name) => resultsOf(name).at(-1),
  };
}

/** The step that the brief still needs; nothing once building may begin. */
function agree({ facts, words, idea, say, resultOf }: Turn, kind: ProductKind): ModelAnswer | undefined {
  const status = facts.brief?.status;
  if (status !== 'asking' && status !== 'draft') return undefined;
  const brief = { ...say.brief, job: shortened(idea, 200), ...(kind === 'game' && { game: say.gameBrief }) };
  const saved = resultOf('save_brief');
  if (saved !== undefined) return saved.startsWith('简报已确认') ? undefined : ending(say, say.notWritten);
  if (status === 'draft' && isYes(words)) return calling('save_brief', { ...brief, status: 'confirmed' });
  if (status === 'draft' && words !== idea) return ending(say, say.waiting);
  return { ...ending(say, say.draft), ...calling('save_brief', { ...brief, status: 'draft' }) };
}

function build(turn: Turn, kind: Exclude<ProductKind, 'external'>): ModelAnswer {
  const { idea, say, resultOf } = turn;
  const written = resultOf('write_files');
  if (written === undefined) {
    return { text: say.writing, ...calling('write_files', { files: firstPageFiles(kind, idea, say.page) }) };
  }
  if (!written.startsWith('wrote ') || written.includes('\nwrite failed')) return ending(say, say.notWritten);
  if (resultOf('start_preview') === undefined) return calling('start_preview');
  return show(turn, kind === 'game' ? say.builtGame : say.built);
}

/** Opens the product, which starts its preview if need be, and tells how that went. */
function show({ say, resultsOf }: Turn, done: string): ModelAnswer {
  const reports = resultsOf('inspect_preview');
  const report = reports.at(-1) ?? '';
  // On a busy computer the first build can take longer than one look waits.
  const isLate = /^preview not ready: starting|net::ERR_TIMED_OUT/.test(report);
  if (reports.length === 0 || (isLate && reports.length < 3)) return calling('inspect_preview');
  const isSound = /^url: .*\ntitle: .*\nconsole errors \(0\):\nfailed requests \(0\):/.test(report);
  return ending(say, `${done}\n\n${isSound ? say.opens : say.doesNotOpen}`);
}
