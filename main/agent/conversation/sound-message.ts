import type { AssistantMessage, ChatMessage, UserMessage } from '../../../shared/records/chat-message.ts';
import { ifTold, withSoundFields } from '../../cloud/endpoints/answer-shape.ts';

type Detail = Exclude<keyof UserMessage | keyof AssistantMessage, keyof ChatMessage>;

const details: Record<Detail, unknown> = {
  productTurnId: '',
  changeScope: '',
  author: '',
  steer: '',
  images: [''],
  files: [{ path: '', name: '', size: 0 }],
  turnOutcome: '',
  failureKind: '',
  repairTimeout: true,
  unchanged: true,
  unfinished: '',
  tools: [{ name: '', ok: true }],
  acceptance: {
    status: '',
    flows: [{ name: '', status: '', detail: ifTold(''), cause: ifTold('') }],
  },
  checks: [{ kind: '', ok: true, output: ifTold(''), files: ifTold(['']) }],
  sha: '',
  shots: [''],
  model: '',
  usage: { input: 0, output: 0 },
  ask: { question: '', options: [''] },
  action: { kind: '', reason: '', platform: ifTold('') },
  brief: {
    audience: '',
    job: '',
    flow: '',
    mustHave: [''],
    monetization: '',
    login: '',
    notes: ifTold(''),
    game: ifTold({ genre: '', controls: '', session: '', references: [''], theme: ifTold('') }),
  },
  madeFiles: [''],
  rating: 0,
};

/** Leaves out the details that have a wrong shape. The words stay, and so do fields that this version doesn't know. */
export const soundMessage = (message: ChatMessage): ChatMessage => withSoundFields(message, details);
