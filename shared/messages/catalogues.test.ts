import { describe, expect, it } from 'vitest';
import { checkMessages } from '../../main/publishing/checks/check-messages.ts';
import { pushMessages } from '../../main/stores/push/messages/push-messages.ts';
import { basicMessages } from '../../renderer/messages/basic/basic-messages.ts';
import { gameMessages } from '../../renderer/messages/game/game-messages.ts';
import { goLiveMessages } from '../../renderer/messages/go-live/go-live-messages.ts';
import { iconMessages } from '../../renderer/messages/icon/icon-messages.ts';
import { inspireMessages } from '../../renderer/messages/inspire/inspire-messages.ts';
import { oversizeMessages } from '../../renderer/messages/oversize/oversize-messages.ts';
import { prodAccessMessages } from '../../renderer/messages/prod-access/prod-access-messages.ts';
import { pushKeyMessages } from '../../renderer/messages/push-key/push-key-messages.ts';
import { releaseMessages } from '../../renderer/messages/release/release-messages.ts';
import { renameMessages } from '../../renderer/messages/rename/rename-messages.ts';
import { reviewVideoMessages } from '../../renderer/messages/review-video/review-video-messages.ts';
import { techMessages } from '../../renderer/messages/tech/tech-messages.ts';
import { turnMessages } from '../../renderer/messages/turn/turn-messages.ts';
import { workspaceMessages } from '../../renderer/messages/workspace/workspace-messages.ts';
import { appMessages } from './app/app-messages.ts';
import { type Locale, localeNames, locales } from './languages.ts';
import { publishMessages } from './publish/publish-messages.ts';
import type { MessageCatalogue } from './translate.ts';

const catalogues: Record<string, MessageCatalogue> = {
  appMessages,
  workspaceMessages,
  turnMessages,
  inspireMessages,
  basicMessages,
  checkMessages,
  publishMessages,
  prodAccessMessages,
  reviewVideoMessages,
  pushKeyMessages,
  releaseMessages,
  renameMessages,
  pushMessages,
  gameMessages,
  goLiveMessages,
  iconMessages,
  oversizeMessages,
  techMessages,
};

/** A stage that shows no label, and an address. */
const withoutWords = ['as.stage.draft', 'enroll.officialUrl'];

const placeholder = /\{\w+\}/g;
const placeholders = (text: string) => [...new Set(text.match(placeholder))].sort().join(' ');
const words = (text: string) => text.replace(placeholder, ' ').match(/[\p{L}\p{N}]+/gu) ?? [];

/** What is wrong with one key's texts, for the message of a failing test. */
function faults(catalogue: MessageCatalogue, key: string): string[] {
  const { zh, en } = catalogue;
  const found: string[] = [];
  for (const locale of locales) {
    const text = catalogue[locale][key];
    if (!text?.trim()) found.push(`no ${locale} text`);
    else if (placeholders(text) !== placeholders(zh[key] ?? ''))
      found.push(`other placeholders in ${locale}`);
    if (
      locale !== 'zh' &&
      /[\p{Script=Han}\u3000-\u303f\uff00-\uffef]/u.test(text?.replaceAll(localeNames.zh, '') ?? '')
    )
      found.push(`Chinese characters in ${locale}`);
    if (locale !== 'en' && text === en[key] && words(text ?? '').length > 3)
      found.push(`English words in ${locale}`);
  }
  return found;
}

describe.each(Object.entries(catalogues))('%s', (_name, catalogue) => {
  it('says everything in every language', () => {
    const keys = new Set(locales.flatMap((locale) => Object.keys(catalogue[locale])));
    for (const key of withoutWords) keys.delete(key);
    expect([...keys].flatMap((key) => faults(catalogue, key).map((fault) => `${key}: ${fault}`))).toEqual([]);
  });

  it('says it in the same order, so that a text has the same neighbours everywhere', () => {
    const [order, ...others] = locales.map((locale) => Object.keys(catalogue[locale]));
    for (const other of others) expect(other).toEqual(order);
  });
});

describe('labels that texts quote', () => {
  /** They quote another site or a term, which one language happens to share with a label of ours. */
  const quotingOthers = [
    'as.privacyConfirm',
    'gh.enterCode',
    'play.formSlow',
    'pubb.perm.smsCallLog.where',
    'release.closedPurpose',
  ];
  const asShown = (text: string) => text.replace(placeholder, '{}').replace(/ ›$|…$/, '');
  const all = Object.values(catalogues);
  const textsIn = (locale: Locale) =>
    new Set(all.flatMap((catalogue) => Object.values(catalogue[locale]).map(asShown)));
  const labels = new Map(locales.map((locale) => [locale, textsIn(locale)]));

  function quotesIn(catalogue: MessageCatalogue, key: string, locale: Locale) {
    const marked = catalogue[locale][key]?.matchAll(locale === 'zh' ? /「(.*?)」/g : /“(.*?)”/g) ?? [];
    const quotes = [...marked].flatMap(([, quote = '']) => quote.split(' → ').map(asShown));
    return { count: quotes.length, labels: quotes.filter((quote) => labels.get(locale)?.has(quote)).length };
  }

  it('have their own name in every language', () => {
    const wrong = all.flatMap((catalogue) =>
      Object.keys(catalogue.zh).filter((key) => {
        const chinese = quotesIn(catalogue, key, 'zh');
        return locales.some((locale) => {
          const quotes = quotesIn(catalogue, key, locale);
          return quotes.count === chinese.count && quotes.labels !== chinese.labels;
        });
      }),
    );
    expect([...new Set(wrong)].sort()).toEqual(quotingOthers);
  });
});

// The agent and the guide name these buttons too, so one that is reworded alone sends people astray.
it.each([
  ['golive.button', ['golive.go', 'publish.start', 'pubb.goLive', 'pubb.pane.publishWeb']],
  ['golive.goAgain', ['publish.republish', 'preview.publishUpdate']],
])('%s is called the same on every screen', (button, elsewhere) => {
  for (const locale of locales) {
    const texts: Record<string, string> = Object.assign(
      {},
      ...Object.values(catalogues).map((catalogue) => catalogue[locale]),
    );
    const name = texts[button];
    expect(name).toBeTruthy();
    expect(elsewhere.filter((key) => texts[key] !== name)).toEqual([]);
  }
});

describe('texts that the chat recognises', () => {
  it('tells the repair prompts apart by how a message opens', () => {
    const prompts = locales.flatMap((locale) => [
      workspaceMessages[locale]['chat.fixPreviewPrompt'],
      workspaceMessages[locale]['preview.fixPrompt'],
      workspaceMessages[locale]['recovery.model.prompt'],
      workspaceMessages[locale]['recovery.dependencies.prompt'],
      workspaceMessages[locale]['recovery.preview.prompt'],
      workspaceMessages[locale]['recovery.validation.prompt'],
      workspaceMessages[locale]['recovery.unknown.prompt'],
      turnMessages[locale]['turn.fixMinorPrompt'],
    ]);
    for (const [index, prompt = ''] of prompts.entries()) {
      expect(prompt.length).toBeGreaterThan(4);
      expect(prompts.filter((other, at) => at !== index && other?.startsWith(prompt))).toEqual([]);
    }
  });

  it.each(locales)('keeps the answers to a review fit for suggestion buttons (%s)', (locale) => {
    for (const key of ['session.reviewFix', 'session.reviewSkip'] as const)
      expect(appMessages[locale][key]).toMatch(/^[^|｜*「」"'“”‘’`]{1,16}$/);
  });
});
