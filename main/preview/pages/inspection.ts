import type { FlowResult } from '../../../shared/records/chat-message.ts';
import type { AcceptanceFlow } from './flows/flow-file.ts';
import type { PlaytestResult } from './playtest/judge-playtest.ts';

/** What the product is looked at with, in CSS pixels. */
export const desktopView = { width: 1280, height: 800 };
export const phoneView = { width: 390, height: 844 };

export interface InspectOptions {
  /** The view, in CSS pixels; that of a desktop unless told. A playtest has that of a phone. */
  width?: number;
  height?: number;
  noScreenshot?: boolean;
  /** Clicks harmless buttons: at most `max`, and none with these texts. */
  clickThrough?: { max: number; skip: string[] };
  playtest?: boolean;
  /** The page is then alone with its server, and can't write to it. */
  flow?: AcceptanceFlow;
  signal?: AbortSignal;
}

export interface InspectReport {
  title: string;
  text: string;
  consoleErrors: string[];
  /** Of the page's own origin. */
  failedRequests: string[];
  /** Paths within the page's origin. */
  links: string[];
  clicked?: string[];
  playtest?: PlaytestResult;
  /** PNG */
  screenshot?: Uint8Array;
  flow?: FlowResult;
}

export type InspectPage = (url: string, options?: InspectOptions) => Promise<InspectReport>;
