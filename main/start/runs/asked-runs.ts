import type { Run } from './run.ts';
import { chatFlow } from './sessions/chat-flow.ts';
import { inspiration } from './sessions/inspiration.ts';
import { panel } from './sessions/panel.ts';
import { publish } from './sessions/publish.ts';
import { tour } from './sessions/tour.ts';
import { capturePage, clickThroughDialogs, runSteps } from './sessions/window-checks.ts';

export interface AskedRun {
  tag: string;
  /** Its lines tell the seconds since it began. */
  timed?: boolean;
  /** What its variable holds. */
  value: string;
  perform(run: Run, value: string): Promise<void>;
}

export function askedRuns(env: NodeJS.ProcessEnv, packaged: boolean): AskedRun[] {
  const { VELMORA_SMOKE_FLOW: message, VELMORA_SMOKE_PUBLISH: code } = env;
  const { VELMORA_SMOKE_INSPIRE: idea, VELMORA_SMOKE_PANEL: product } = env;
  return [
    { tag: 'ui', timed: true, value: env.VELMORA_SMOKE_UI, perform: tour },
    { tag: 'flow', timed: true, value: message, perform: chatFlow },
    { tag: 'pub', timed: true, value: !product && !idea && code, perform: publish },
    { tag: 'inspire', timed: true, value: code && idea, perform: inspiration },
    { tag: 'panel', value: code && product, perform: panel },
    { tag: 'modal', value: env.VELMORA_SMOKE_MODAL, perform: clickThroughDialogs },
    { tag: 'smoke', value: !message && !code && env.VELMORA_SMOKE_OUT, perform: capturePage },
    { tag: 'steps', value: !packaged && env.VELMORA_SMOKE_STEPS_FILE, perform: runSteps },
  ].flatMap(({ value, ...run }) => (value ? [{ ...run, value }] : []));
}
