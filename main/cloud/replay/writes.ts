import { randomUUID } from 'node:crypto';
import { parseObject } from '../../../common/formats/json-text.ts';
import { productionAccessQuestions } from '../../../shared/records/publishing/store-choices.ts';
import { fakeBuild, fakeId } from './builds.ts';
import { type Fields, listIn, recordIn, textIn } from './fields.ts';
import type { ReplayAnswer } from './replay-answer.ts';
import { type Routes, replayUploadUrl } from './store.ts';

type FakeAnswer = Exclude<ReplayAnswer, { kind: 'miss' }>;
/** `undefined`: this can't be imitated and is refused. */
type Fake = (routes: Routes, appPath: string, body: Fields) => Fields | Refused | undefined;

interface Refused {
  status: number;
  message: string;
}

const now = () => new Date().toISOString();

function fakeDeployment(routes: Routes, appPath: string): Fields {
  const id = fakeId();
  const deployment = {
    id,
    version_id: id,
    status: 'ready',
    url: 'https://replay.invalid',
    log_url: null,
    error: null,
    created_at: now(),
    finished_at: now(),
  };
  routes[`${appPath}/deployments/${id}`] = { deployment };
  return { version: { id, seq: 0 }, deployment };
}

/** The questions still without an answer, or with a place in it that a person has to fill. */
const blankFields = (answers: Fields): string[] =>
  productionAccessQuestions.filter((name) => {
    const answer = textIn(answers, name).trim();
    return !answer || /\[\[.*?\]\]/s.test(answer);
  });

const fakeProdAccess: Fake = (routes, appPath, body) => {
  const prodAccess = recordIn(recordIn(routes, `${appPath}/prod-access`), 'prodAccess');
  const draft = recordIn(prodAccess, 'draft');
  const submits = body.action === 'submit';
  if (!prodAccess || !draft || (!submits && body.action !== 'save')) return undefined;
  const answers = { ...recordIn(draft, 'answers'), ...recordIn(body, 'answers') };
  const blank = blankFields(answers);
  if (submits) {
    if (blank.length > 0)
      return { status: 400, message: '还有题目没填好(带 [[ ]] 的地方要换成真实内容,两道选择题要选)' };
    if (['confirmed', 'running'].includes(textIn(recordIn(prodAccess, 'task'), 'status')))
      return { status: 409, message: '澄舟正在 Play 里提交这份申请,请稍后刷新' };
    const id = randomUUID();
    const status = prodAccess.approver === 'self' ? 'confirmed' : 'pending';
    const task = { id, status, error: null, createdAt: now() };
    prodAccess.task = { ...task, finishedAt: null, manualQuestion: null, progress: null };
    const workflow = recordIn(recordIn(routes, `${appPath}/release-workflow`), 'workflow');
    if (workflow)
      workflow.prodAccess = { ...task, kind: 'prod_access', notified: false, snapshotHash: 'replay' };
  }
  Object.assign(draft, { answers, needsInput: blank, updatedAt: now() });
  return { prodAccess };
};

const fakeReviewAttachment: Fake = (routes, appPath, body) => {
  const path = `${appPath}/appstore/review-attachments`;
  const attachments = listIn(recordIn(routes, path), 'attachments');
  if (body.action === 'reserve') {
    const id = fakeId();
    const added = { id, fileName: textIn(body, 'fileName'), state: 'AWAITING_UPLOAD' };
    routes[path] = { ...recordIn(routes, path), attachments: [...attachments, added] };
    const length = Number(body.fileSize) || 0;
    return {
      id,
      uploadOperations: [{ method: 'PUT', url: replayUploadUrl, offset: 0, length, requestHeaders: [] }],
    };
  }
  const attachment = attachments.find(({ id }) => id === body.id);
  if (body.action !== 'commit' || !attachment) return undefined;
  attachment.state = 'UPLOAD_COMPLETE';
  return { attachment };
};

const fakeAppStoreSubmit: Fake = (routes, appPath, body) => {
  const appstore = recordIn(recordIn(routes, `${appPath}/appstore`), 'appstore');
  if (!appstore || body.action !== 'submit') return undefined;
  const at = now();
  Object.assign(appstore, {
    stage: 'submitted',
    step: null,
    error: null,
    ascState: 'WAITING_FOR_REVIEW',
    submittedAt: at,
    updatedAt: at,
  });
  return { stage: 'preparing' };
};

const fakeUpload: Fake = () => ({
  upload: { id: fakeId(), url: replayUploadUrl, max_bytes: 524_288_000, expires_in: 600 },
});
const build: Fake = (routes, appPath, body) => fakeBuild(routes, appPath, body, 'build');

/** What can be walked through, by the path behind the app's. */
const fakes: ReadonlyMap<string, Fake> = new Map([
  ['/uploads', fakeUpload],
  ['/publish-builds', build],
  ['/builds', build],
  ['/updates', (routes, appPath, body) => fakeBuild(routes, appPath, body, 'update')],
  ['/publish', fakeDeployment],
  ['/prod-access', fakeProdAccess],
  ['/appstore/review-attachments', fakeReviewAttachment],
  ['/appstore', fakeAppStoreSubmit],
]);

/** Imitates a change to a recorded app, or refuses it. */
export function fakeWrite(
  routes: Routes,
  appPath: string,
  { path, method, body }: { path: string; method: string; body: string },
): FakeAnswer {
  const imitable = method.toUpperCase() === 'POST' && path.startsWith(appPath);
  const fake = imitable ? fakes.get(path.slice(appPath.length)) : undefined;
  const answer = fake?.(routes, appPath, parseObject(body) ?? {});
  if (!answer) return { kind: 'blocked' };
  return isRefused(answer) ? { kind: 'error', ...answer } : { kind: 'get', body: answer };
}

const isRefused = (answer: Fields | Refused): answer is Refused => typeof answer.status === 'number';
