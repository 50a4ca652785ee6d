import type { EndpointMode, WebFormat } from '../../../shared/records/project.ts';

/** All that one sentence or one example says about a new product. */
export interface Idea {
  name: string;
  /** The person's own words, when the name is only cut from them. */
  said?: string;
  /** The first message to the agent. */
  prompt: string;
  mode: EndpointMode;
  targets?: WebFormat[];
  blueprint?: string;
  /** They go with the first message. */
  files?: readonly File[];
}

export const isIdea = (text: string): boolean => text.trim().length >= 2;
