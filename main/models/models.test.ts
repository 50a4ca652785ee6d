import { afterEach, expect, test } from 'vitest';
import {
  defaultModelId,
  describeModelFor,
  escalateModelFor,
  reviewModelFor,
  setDefaultModelId,
} from './catalogue.ts';
import { humanizeModelError, modelErrorTexts } from './model-errors.ts';
import { isGreeting, parseRouteAnswer } from './product-routing.ts';
import { setQualitySettings } from './quality-settings.ts';
import { cloudModelHeaders } from './routes.ts';

afterEach(() => setQualitySettings({}));

const helpersOf = (id: string) => [describeModelFor(id), reviewModelFor(id), escalateModelFor(id)];

test.each([
  ['deepseek-flash', [undefined, 'deepseek-v4-pro', 'deepseek-v4-pro']],
  ['deepseek-v4-pro-2', ['deepseek-flash', 'glm-5.3', undefined]],
  ['other-1', [undefined, 'deepseek-v4-pro', undefined]],
])('%s has its models for images, review and escalation', (id, helpers) => {
  expect(helpersOf(id)).toEqual(helpers);
});

test('the cloud chooses by the longest prefix, and may switch escalation off', () => {
  setQualitySettings({
    reviewModels: { 'deepseek-flash': 'near', deepseek: 'far' },
    escalateModels: { deepseek: 'far', 'deepseek-flash': null },
  });
  expect(helpersOf('deepseek-flash-2').slice(1)).toEqual(['near', undefined]);
  setDefaultModelId(' ');
  expect(defaultModelId()).toBe('deepseek-flash');
});

test('a long name is cut between two characters', () => {
  const headers = cloudModelHeaders({ projectId: 'p', projectName: `${'a'.repeat(79)}😀b` });
  expect(headers).toEqual({ 'x-tova-project': 'p', 'x-tova-project-name': 'a'.repeat(79) });
});

test('greetings are told from requests', () => {
  const greetings = ['谢谢啦!!', 'hello there', 'Selamat Pagi kak', '嗯嗯 ❤️', '哈喽👋', 'Thanks 😀'];
  expect([...greetings, 'hi, add a map', '哈哈', `hi${'!'.repeat(23)}`].filter(isGreeting)).toEqual(
    greetings,
  );
});

test('a routing answer counts by its first whole word', () => {
  const answers = ['Both.', 'none, not the app', 'the website', 'App or web'];
  expect(answers.map(parseRouteAnswer)).toEqual(['both', undefined, undefined, 'app']);
});

test.each([
  ['Failed after 3 attempts. Last error: AI_APICallError: Too Many Requests', modelErrorTexts.id.rateLimit],
  ['Failed after 3 attempts. Last error: AI_APICallError: 429 今日已到上限', '429 今日已到上限'],
  [
    "Failed after 2 attempts with non-retryable error: 'AI_APICallError: Internal Server Error'",
    modelErrorTexts.id.outage,
  ],
  ['Failed after 3 attempts. Last error: AI_APICallError: HTTP 503', modelErrorTexts.id.outage],
  ['Cannot connect to API: other side closed', modelErrorTexts.id.network],
  ['Authentication Fails', modelErrorTexts.id.auth],
])('"%s" is put plainly', (text, plain) => {
  expect(humanizeModelError(text, 'id').text).toBe(plain);
});
