import { verify } from 'node:crypto';
import { createRequire } from 'node:module';
import { compileFunction } from 'node:vm';
import { fieldOf } from '../../../shared/as-object.ts';
import { AppError } from '../../operations/errors.ts';
import { currentLocale } from '../../settings/language.ts';

/** The store scripts as the cloud sends them. */
export interface StorePack {
  v: number;
  code: string;
  sig: string;
}

/** An expression for a page of a store; what it answers is read as text. */
type PageScript = string;
type ReleaseScript = (task: object, developerId: string, user: 0, onStep: (step: string) => void) => unknown;

export interface StoreScripts {
  ASC_APPS_URL: string;
  JS_ASC_OPEN: PageScript;
  jsAscFill(name: string, bundleId: string, locale: string, sku: string): PageScript;
  JS_ASC_CREATE: PageScript;
  JS_ASC_RESULT: PageScript;
  NAME_TAKEN_RE: RegExp;
  jsPrivacyProbe(ascAppId: string): PageScript;
  jsPrivacyFill(ascAppId: string, items: readonly object[]): PageScript;
  JS_READY: PageScript;
  jsFill(name: string, packageName: string): PageScript;
  jsLanguage(locale: string): PageScript;
  JS_CREATE: PageScript;
  JS_RESULT: PageScript;
  /** What a release script writes to this path is a step of its progress. */
  JXA_PROGRESS: string;
  setJxaExecutor(executor: (script: string) => string): void;
  runReleaseAction: ReleaseScript;
  runSetup: ReleaseScript;
}

const storePackExports: (keyof StoreScripts)[] = [
  'ASC_APPS_URL',
  'JS_ASC_OPEN',
  'jsAscFill',
  'JS_ASC_CREATE',
  'JS_ASC_RESULT',
  'NAME_TAKEN_RE',
  'jsPrivacyProbe',
  'jsPrivacyFill',
  'JS_READY',
  'jsFill',
  'jsLanguage',
  'JS_CREATE',
  'JS_RESULT',
  'JXA_PROGRESS',
  'setJxaExecutor',
  'runReleaseAction',
  'runSetup',
];

export class StorePackError extends AppError {}

export function verifyStorePack(answer: unknown, key: string | undefined): StorePack {
  const [v, code, sig] = ['v', 'code', 'sig'].map((name) => fieldOf(answer, name));
  if (
    typeof v !== 'number' ||
    !Number.isInteger(v) ||
    typeof code !== 'string' ||
    !code ||
    typeof sig !== 'string'
  )
    throw new StorePackError('pack.malformed');
  const pack = { v, code, sig };
  if (!key || !isSigned(pack, key)) throw new StorePackError('pack.unsigned');
  return pack;
}

function isSigned({ v, code, sig }: StorePack, key: string): boolean {
  try {
    return verify(null, Buffer.from(`${v}\n${code}`), key, Buffer.from(sig, 'base64'));
  } catch {
    return false;
  }
}

/** Runs the code with all rights of this process: only for what `verifyStorePack` has answered. */
export function loadStorePack(code: string): StoreScripts {
  const module: { exports: Partial<StoreScripts> } = { exports: {} };
  compileFunction(code, ['require', 'module', 'exports'], { filename: 'store-pack' })(
    createRequire(import.meta.url),
    module,
    module.exports,
  );
  const scripts = module.exports;
  assertWhole(scripts);
  return scripts;
}

function assertWhole(scripts: Partial<StoreScripts> | null): asserts scripts is StoreScripts {
  const missing = storePackExports.filter((name) => scripts?.[name] === undefined);
  if (missing.length === 0) return;
  throw new StorePackError('pack.incomplete', {
    names: missing.join(currentLocale() === 'zh' ? '、' : ', '),
  });
}
