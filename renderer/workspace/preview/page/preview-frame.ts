import { endpoint } from '../../state/endpoint.ts';

/** The frame that shows the running product, in whichever device it is drawn. */
export const previewFrame = () => document.querySelector<HTMLIFrameElement>('iframe[data-preview]');

export function previewOrigin(): string | undefined {
  const url = endpoint.get()?.preview?.url;
  return url ? new URL(url).origin : undefined;
}

/** Reaches the product only, not a site that a link in it has led to. */
export function tellPage(message: { type: string; [field: string]: unknown }): void {
  const origin = previewOrigin();
  if (origin) previewFrame()?.contentWindow?.postMessage(message, origin);
}
