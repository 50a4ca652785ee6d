/*
 * Lets a person draft, save and send the application for production access. The POST route takes
 * its answers either from `drafted` or from the request, stores them, and for a submission checks
 * them and starts a task through `ensureTask`. `stateOf` is read before the change to decide what
 * is allowed, and again after it for the reply. The closed test's figures come from
 * `closedTestOf`, so the draft and the state rest on the same source.
 */
import { fieldOf } from '../../../../shared/as-object.ts';
import type {
  ProductionAccessAnswers,
  ProductionAccessState,
} from '../../../../shared/records/publishing/release-workflow.ts';
import {
  fillInMarkerPattern,
  productionAccessQuestions,
} from '../../../../shared/records/publishing/store-choices.ts';
import type { StoredApp } from '../../apps.ts';
import { timeText } from '../../builds/progress.ts';
import type { Cloud } from '../../cloud.ts';
import type { Spoken } from '../../http/language.ts';
import { notFound, Refusal, type Routes } from '../../http/router.ts';
import { upToDate } from '../catch-up.ts';
import { closedTestOf } from './closed-test.ts';
import { changePlay, ensureTask, playOf, taskAt } from './tasks.ts';
import type { TesterPools } from './tester-pool.ts';
import { draftOf } from './workflow.ts';

type AccessDraft = NonNullable<ProductionAccessState['draft']>;

/** The application to release an app to everybody. */
export function productionAccess(cloud: Cloud, pool: TesterPools): Routes {
  const { owned, shared } = upToDate(cloud);

  // The credential in the draft decides the place and the approver: an own account is handled
  // locally by the person, a shared one by the runner and its holder. `canEdit` is worked out by
  // the GET route, and the POST route leaves it at true.
  function stateOf({ app }: StoredApp, canEdit = true): ProductionAccessState {
    const release = cloud.releases.of(app.id);
    const own = draftOf(app, release).credential === 'own';
    const { tasks, accessDraft } = playOf(release);
    return {
      productionState: closedTestOf(cloud, release).productionState,
      where: own ? 'local' : 'runner',
      approver: own ? 'self' : 'holder',
      canEdit,
      task: taskAt(tasks.prod_access, cloud.now()),
      draft: accessDraft,
    };
  }

  // Fills in what the record can tell and leaves markers for the rest. A short description with
  // Chinese characters isn't used as the app's value, and the person gets a marker to replace
  // instead.
  function drafted({ app }: StoredApp, locale: Spoken): AccessDraft {
    const release = cloud.releases.of(app.id);
    const { testers, listing } = draftOf(app, release);
    const { days, optedIn } = closedTestOf(cloud, release);
    // Before the test has started the present moment stands in, so earlier builds don't count as
    // made during the test.
    const since = playOf(release).testStartedAt ?? cloud.now();
    const made = release.builds.filter(({ platform, at }) => platform === 'android' && at >= since);
    // Google reads them in English. What stands in brackets the person has still to write.
    const answers = {
      recruiting: 'neutral',
      installs: '0_10k',
      engagement: `${optedIn ?? 0} testers took part for ${days} days.`,
      feedback: texts.feedback[locale],
      audience: texts.audience[locale],
      value: /\p{Script=Han}/u.test(listing.shortDescription)
        ? texts.value[locale]
        : listing.shortDescription,
      changes: texts.changes[locale],
      readiness: `The app has been through ${days} days of closed testing.`,
    };
    // An unknown number of opted-in testers is left out here, while the sentence about engagement
    // counts it as 0.
    const facts = {
      daysElapsed: days,
      testersListed: testers.length,
      testersFromPool: pool.among(testers).length,
      optedIn: optedIn ?? undefined,
      buildsDuringTest: made.filter(({ kind }) => kind === 'build').length,
      updatesDuringTest: made.filter(({ kind }) => kind === 'update').length,
      feedback: [],
    };
    return { answers, facts, generatedAt: timeText(cloud.now()) };
  }

  return {
    'GET /api/apps/:appId/prod-access': shared((_call, stored, user) => ({
      prodAccess: stateOf(stored, stored.owner === user.id),
    })),
    'POST /api/apps/:appId/prod-access': owned(({ body: { action, answers }, locale }, stored) => {
      // An unknown action is refused before anything is read or stored.
      if (action !== 'draft' && action !== 'save' && action !== 'submit') throw notFound();
      const before = stateOf(stored);
      // Once somebody has agreed, the answers are on their way, so drafting and saving are refused
      // as well as sending. A pending, failed or verified task doesn't stop them.
      if (before.task?.status === 'confirmed' || before.task?.status === 'running')
        throw new Refusal(409, texts.running);
      // A new draft drops the answers written so far. Saving and sending replace the answers but
      // keep the facts and the time of the draft they belong to.
      const accessDraft =
        action === 'draft'
          ? drafted(stored, locale)
          : { ...(before.draft ?? drafted(stored, locale)), answers: answersIn(answers) };
      // Stored ahead of the checks below, so a submission that is refused still keeps what the
      // person wrote.
      changePlay(cloud, stored, (play) => Object.assign(play, { accessDraft }));
      if (action === 'submit') {
        if (Object.values(accessDraft.answers).some(isOpen)) throw new Refusal(400, texts.open);
        if (before.productionState !== 'eligible') throw new Refusal(409, texts.notEligible);
        // one that still waits for the holder is replaced
        changePlay(cloud, stored, ({ tasks }) => delete tasks.prod_access);
        // This relies on the removal just before it. Otherwise `ensureTask` would find the pending
        // task and answer that one.
        ensureTask(cloud, stored, 'prod_access', before.where === 'local');
      }
      return { prodAccess: stateOf(stored) };
    }),
  };
}

/**
 * Goes by the known questions, so other fields are dropped and a missing answer becomes an empty
 * text, which counts as open. A number such as 5 becomes '5'.
 */
const answersIn = (given: unknown): ProductionAccessAnswers =>
  Object.fromEntries(productionAccessQuestions.map((id) => [id, String(fieldOf(given, id) ?? '')]));

/**
 * An answer of spaces alone is open, and so is one that still holds a marker.
 */
const isOpen = (answer: string) => !answer.trim() || fillInMarkerPattern.test(answer);

/**
 * The texts in double brackets have to match `fillInMarkerPattern`, or an untouched draft could be
 * sent.
 */
const texts = {
  feedback: { zh: '[[测试员说了什么]]', en: '[[What the testers said]]', id: '[[Apa kata para penguji]]' },
  audience: { zh: '[[这个 App 是给谁用的]]', en: '[[Whom the app is for]]', id: '[[Untuk siapa app ini]]' },
  value: { zh: '[[App 能帮到用户什么]]', en: '[[How the app helps them]]', id: '[[Apa manfaat app ini]]' },
  changes: {
    zh: '[[测试之后改了什么]]',
    en: '[[What you changed after the test]]',
    id: '[[Apa yang diubah setelah pengujian]]',
  },
  running: { zh: '申请正在提交中', en: 'The application is being sent', id: 'Pengajuan sedang dikirim' },
  open: { zh: '还有问题没答完', en: 'Some answers are still open', id: 'Masih ada jawaban yang belum diisi' },
  notEligible: {
    zh: '现在不能申请：封闭测试还没达标，或者已经申请过了',
    en: "You can't apply now: the closed test isn't complete, or you have applied already",
    id: 'Belum bisa mengajukan: pengujian tertutup belum selesai, atau kamu sudah mengajukan',
  },
};
