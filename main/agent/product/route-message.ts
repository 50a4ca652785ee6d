import { within } from '../../../common/waiting/within.ts';
import type { ProductScope } from '../../../shared/records/chat-message.ts';
import { cloudPrompt } from '../../models/markers.ts';
import { parseRouteAnswer } from '../../models/product-routing.ts';

export interface RouteQuestion {
  text: string;
  webName: string;
  appName: string;
  webContext: string;
  appContext: string;
}

/** Asks the model which endpoints a message is for; undefined when it fails, is late or can't tell. */
export async function routeMessage(
  ask: (system: string, prompt: string, signal: AbortSignal) => Promise<string>,
  { text, webName, appName, webContext, appContext }: RouteQuestion,
  stopped?: AbortSignal,
  limitMs = 6_000,
): Promise<ProductScope | undefined> {
  const system = cloudPrompt({ kind: 'route', webName, appName });
  const prompt = [
    `Message:\n${text}`,
    `Recent website conversation:\n${webContext || '(none)'}`,
    `Recent app conversation:\n${appContext || '(none)'}`,
  ].join('\n\n');
  const call = new AbortController();
  const answer = await within(limitMs, ask(system, prompt, call.signal), stopped).catch(() => undefined);
  call.abort();
  return parseRouteAnswer(answer ?? '');
}
