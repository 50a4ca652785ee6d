/*
 * Takes the requests to rename an app and answers a name search in the acted-out App Store. One
 * route serves both the plan and the steps: `action` is either `plan` or the name of a step, and
 * the client sends a request for each. Shape and names are checked before either runs, so the
 * steps can rely on them.
 */
import type { RenameStepName, TextChange } from '../../../../shared/bridge/areas/release/rename.ts';
import type { Cloud } from '../../cloud.ts';
import { Refusal, type Routes } from '../../http/router.ts';
import { fits } from '../../http/shape.ts';
import { upToDate } from '../catch-up.ts';
import { planRename } from './plan.ts';
import { appsNamed, renameSteps } from './steps.ts';
import type { Names } from './store-texts.ts';

type Asked = Names & { action: string; changes?: TextChange[] };

const isAsked = (body: unknown): body is Asked =>
  fits(body, {
    action: 'string',
    from: ['string'],
    store: 'string',
    short: 'string',
    'changes?': [{ key: 'string', before: 'string', after: 'string' }],
  });

/**
 * Blanks alone are no name, but blanks around one do count towards the 30. Length is in UTF-16
 * units, so many emoji count as two.
 */
const isName = (name: string) => name.trim() !== '' && name.length <= 30;
/**
 * `Object.hasOwn` keeps out inherited names such as `constructor`, which `in` would accept.
 */
const isStep = (action: string): action is RenameStepName => Object.hasOwn(renameSteps, action);

/** An app gets another name in the stores that this cloud acts out. */
export function renameRoutes(cloud: Cloud): Routes {
  const { owned } = upToDate(cloud);
  return {
    'POST /api/apps/:appId/rename': owned(({ body }, stored) => {
      if (!isAsked(body) || body.from.length > 6) throw new Refusal(400, texts.unreadable);
      if (!isName(body.store) || !isName(body.short)) throw new Refusal(400, texts.name);
      if (body.action === 'plan') return { plan: planRename(cloud, stored, body) };
      if (!isStep(body.action)) throw new Refusal(400, texts.unreadable);
      return { result: renameSteps[body.action](cloud, stored, { changes: [], ...body }) };
    }),
    'GET /stand-in/app-store/search': ({ query }) => {
      // The result repeats the term as it was typed, since `appsNamed` matches whole names
      // regardless of case.
      const trackName = query.get('term') ?? '';
      return {
        results: appsNamed(cloud, trackName).map(({ app }) => ({ trackName, trackId: app.asc_app_id })),
      };
    },
  };
}

const texts = {
  unreadable: {
    zh: '这个改名请求读不懂',
    en: "This request to rename can't be read",
    id: 'Permintaan ganti nama ini tidak dapat dibaca',
  },
  name: {
    zh: '名字要有 1–30 个字',
    en: 'A name has 1–30 characters',
    id: 'Nama terdiri dari 1–30 karakter',
  },
};
