import { gameMessages } from '../../messages/game/game-messages.ts';
import { inspireMessages } from '../../messages/inspire/inspire-messages.ts';
import type { IconName } from '../../ui/icons/icon-set.ts';
import { currentT } from '../../ui/language/locale.ts';
import type { Idea } from './idea.ts';

/** A product that works from the first moment. Its texts are those of the window's language when it was listed. */
export interface Example extends Idea {
  blueprint: string;
  title: string;
  desc: string;
  tag: string;
  icon: IconName;
}

export const gameGenres = ['runner', 'dodge', 'match', 'merge', 'shooter', 'puzzle'] as const;
export type GameGenre = (typeof gameGenres)[number];

const products = [
  { blueprint: 'ledger', texts: 'Ledger', icon: 'book', mode: 'web', targets: ['h5'] },
  { blueprint: 'signup', texts: 'Signup', icon: 'note', mode: 'web', targets: ['pc', 'h5'] },
  { blueprint: 'portfolio', texts: 'Portfolio', icon: 'palette', mode: 'web', targets: ['pc', 'h5'] },
  { blueprint: 'water', texts: 'Water', icon: 'droplet', mode: 'app', targets: [] },
] as const;

const games = [
  { id: 'runner', icon: 'bike', genre: 'runner' },
  { id: 'dodge', icon: 'umbrella', genre: 'dodge' },
  { id: 'match', icon: 'cards', genre: 'puzzle' },
  { id: 'merge', icon: 'apple', genre: 'merge' },
  { id: 'tap', icon: 'drum', genre: 'puzzle' },
  { id: 'shooter', icon: 'sprout', genre: 'shooter' },
] as const;

export function onboardingExamples(): Example[] {
  const t = currentT(inspireMessages);
  return products.map(({ texts, targets, ...example }) => ({
    ...example,
    targets: [...targets],
    name: t(`onboarding.ex${texts}Name`),
    title: t(`onboarding.ex${texts}Title`),
    desc: t(`onboarding.ex${texts}Desc`),
    prompt: t(`onboarding.ex${texts}Prompt`),
    tag: t(example.mode === 'app' ? 'onboarding.tagApp' : 'onboarding.tagWeb'),
  }));
}

export function gameSamples(): Example[] {
  const t = currentT(gameMessages);
  return games.map(({ id, icon, genre }) => {
    const [title, desc] = [t(`game.sample.${id}.title`), t(`game.sample.${id}.desc`)];
    const [prompt, tag] = [t('game.samplePrompt', { desc }), t(`game.genre.${genre}`)];
    return { name: title, title, desc, prompt, tag, icon, mode: 'game', blueprint: `game-${id}` };
  });
}

/** One of each kind. */
export function startExamples(gameTag: string): Example[] {
  const chosen = ['ledger', 'water', 'game-runner'];
  const games = gameSamples().map((sample) => ({ ...sample, tag: gameTag }));
  return [...onboardingExamples(), ...games].filter(({ blueprint }) => chosen.includes(blueprint));
}
