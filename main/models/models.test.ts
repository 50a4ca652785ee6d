import { afterEach, expect, test } from 'vitest';
import { UserError } from '../operations/errors.ts';
import {
  defaultModelId,
  describeModelFor,
  escalateModelFor,
  reviewModelFor,
  setDefaultModelId,
} from './catalogue.ts';
import { humanizeModelError, ModelFailure, modelErrorTexts } from './model-errors.ts';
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

/** As the model's client tells of a request that was refused, or never answered. */
const refused = (message: string, statusCode?: number) =>
  Object.assign(new Error(message), { name: 'AI_APICallError', statusCode });
const texts = modelErrorTexts.id;

test.each([
  [{ message: 'Failed after 3 attempts', lastError: refused('Overloaded', 503) }, texts.outage],
  [refused('Slow down', 429), texts.rateLimit],
  [refused('429 今日已到上限', 429), '429 今日已到上限'],
  [refused('Insufficient Balance', 402), texts.balance],
  [refused('Authentication Fails', 401), texts.auth],
  [refused('Cannot connect to API: other side closed'), texts.network],
  [refused('Failed to process successful response', 200), texts.network],
  [new ModelFailure('timeout', '超时'), texts.timeout],
  [{ message: 'Too Many Requests' }, texts.rateLimit],
  [refused('The picture is too wide', 400), 'The picture is too wide'],
])('%s is put plainly', (failure, plain) => {
  expect(humanizeModelError(failure, 'id').text).toBe(plain);
});

test('what is told of this computer is no failure of the model', () => {
  const text = 'The disk quota is used up.';
  expect(humanizeModelError(new UserError(text))).toEqual({ kind: undefined, text });
  expect(humanizeModelError({ message: text }).kind).toBe('allowance');
});
