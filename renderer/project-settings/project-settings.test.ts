import { expect, test } from 'vitest';
import { gitRemoteLabel } from './git-remote-label.ts';
import { choiceKey, storedChoice, toggleLanguage } from './language-choice.ts';

test.for([
  [[], 'zh:zh'],
  [['zh'], 'zh:zh'],
  [['en'], 'zh,en:zh'],
  [['en', 'zh', 'zh'], 'en,zh:en'],
] as const)('from a project without languages, ticking %j gives %s', ([ticks, key]) => {
  let choice = storedChoice({});
  for (const language of ticks) choice = toggleLanguage(choice, language);
  expect(choiceKey(choice)).toBe(key);
});

test.for([
  ['https://www.github.com/nina/site.git', 'GitHub · site'],
  ['git@gitlab.com:team/tools/app.git', 'GitLab · app'],
  ['https://code.example.com:8443/nina/my.site/', 'code.example.com · my.site'],
  ['/srv/site.git', '/srv/site.git'],
] as const)('%s is called %s', ([url, label]) => {
  expect(gitRemoteLabel(url)).toBe(label);
});
