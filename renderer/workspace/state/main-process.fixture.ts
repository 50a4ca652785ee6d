import { vi } from 'vitest';
import type { ChatPage, ProductChatResult, SendTurnResult } from '../../../shared/bridge/chat.ts';
import type { VelmoraBridge } from '../../../shared/bridge/index.ts';
import type { ChatMessage } from '../../../shared/records/chat-message.ts';
import { app, blog, shop, site } from './records.fixture.ts';

/** Lets everything happen that waits only for answers already given. */
export const settled = () => new Promise((resume) => setImmediate(resume));

/** A send that the test ends when it likes. */
interface Send {
  projectId: string;
  text: string;
  reply(more?: Partial<SendTurnResult>): Promise<unknown>;
  fail(stored?: 'stored'): Promise<unknown>;
}

/** The main process as the workspace's actions see it: conversations in memory, turns that end on demand. */
export const main = {
  stored: new Map<string, ChatMessage[]>(),
  sends: [] as Send[],
  projects: [shop, blog, site, app],
};

let count = 0;
export function store(projectId: string, role: ChatMessage['role'], text: string, at = Date.now()) {
  const message = {
    id: `m${String(++count).padStart(5, '0')}`,
    role,
    text,
    createdAt: new Date(at).toISOString(),
  };
  main.stored.set(projectId, [...(main.stored.get(projectId) ?? []), message]);
  return message;
}

function send(projectId: string, text: string): Promise<SendTurnResult> {
  const { promise, resolve, reject } = Promise.withResolvers<SendTurnResult>();
  main.sends.push({
    projectId,
    text,
    reply(more) {
      store(projectId, 'user', text);
      const reply = { ...store(projectId, 'assistant', `done: ${text}`), role: 'assistant' } as const;
      resolve({ reply, steers: [], leftover: [], aborted: false, ...more });
      return settled();
    },
    fail(stored) {
      if (stored) store(projectId, 'user', text);
      reject(Object.assign(new Error('No luck.'), { forUser: true }));
      return settled();
    },
  });
  return promise;
}

async function chatPage(projectId: string, before?: number, revision?: string): Promise<ChatPage> {
  const all = main.stored.get(projectId) ?? [];
  const reset = revision !== undefined && revision !== String(all.length);
  const end = reset ? all.length : (before ?? all.length);
  const start = Math.max(0, end - 40);
  return {
    messages: structuredClone(all.slice(start, end)),
    total: all.length,
    nextBefore: start || null,
    revision: String(all.length),
    reset,
    recovered: false,
    preview: {
      status: 'ready',
      url: `http://${projectId}`,
      port: 1,
      lanUrl: null,
      apiUrl: null,
      apiLanUrl: null,
    },
    settings: { modelId: '' },
  };
}

export const velmora = {
  forcedLocale: 'en',
  listProjects: async () => main.projects,
  chatPage: vi.fn(chatPage),
  chatSend: send,
  productChatSend: async (projectId, scope, text): Promise<ProductChatResult> => ({
    scope,
    turns: [{ projectId, result: await send(projectId, text) }],
  }),
  chatEnded: vi.fn(async () => ({ aborted: false })),
  chatSteer: vi.fn<VelmoraBridge['chatSteer']>(async (_, text) => ({
    id: `steer ${text}`,
    role: 'user',
    text,
    createdAt: '',
  })),
  chatUnsteer: vi.fn<VelmoraBridge['chatUnsteer']>(async () => true),
  inspire: vi.fn<VelmoraBridge['inspire']>(async (idea) => ({
    category_label: idea,
    cards: ['A', 'B', 'C', 'D'].map((name) => ({ name, tagline: 'good', highlights: ['x', 'y'] })),
    queries: [],
    cached: false,
  })),
  previewStart: vi.fn<VelmoraBridge['previewStart']>(),
  chatAbort: async () => {},
  chatDeleteExchange: async (projectId, messageId) =>
    main.stored.get(projectId)?.filter(({ id }) => id !== messageId) ?? [],
  projectTasks: async (projectId) => `# ${projectId}`,
  projectAiStatus: async () => ({ usesAi: false, configured: false }),
  projectSettings: async () => ({ modelId: '' }),
  renameProject: async (id, name) => ({ ...shop, id, name }),
  async deleteProject(projectId) {
    main.projects = main.projects.filter(({ id }) => id !== projectId);
    return { ok: true };
  },
} satisfies Partial<VelmoraBridge>;
