import { fieldOf } from '../../../shared/as-object.ts';
import type { CheckItem } from '../../../shared/records/publishing/publish-board.ts';
import { firstExisting, readJson } from '../../projects/stack/app-files.ts';
import type { CheckContext } from './check-context.ts';
import { checkItem, failsIf } from './check-item.ts';

/** The first that fits the stack's name. */
const buildCommandGuesses: [RegExp, string][] = [
  [/nextjs/, 'next build'],
  [/vite/, 'vite build'],
  [/cra|create-react/, 'react-scripts build'],
  [/nuxt/, 'nuxt build'],
  [/astro/, 'astro build'],
  [/svelte/, 'vite build'],
  [/angular/, 'ng build'],
];

export async function webChecks(context: CheckContext): Promise<CheckItem[]> {
  const how = await buildMethod(context);
  const cmd = buildCommandGuesses.find(([name]) => name.test(context.stack))?.[1] ?? '';
  const guess = context.tr(cmd ? 'web.build.guessCmd' : 'web.build.guessNone', { cmd });
  return [
    checkItem(context, 'web', {
      id: 'web.build',
      severity: 'block',
      status: failsIf(!how),
      vars: { how, cmd, guess },
      fix: { files: ['package.json'], aiFixable: true },
    }),
  ];
}

async function buildMethod(context: CheckContext): Promise<string | null> {
  const script = fieldOf((await readJson(context, 'package.json'))?.scripts, 'build');
  if (typeof script === 'string' && script.trim()) return `npm run build(${script})`;
  return firstExisting(context, ['index.html', 'public/index.html', 'www/index.html']);
}
