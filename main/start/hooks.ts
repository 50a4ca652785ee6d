import type { ChatHooks } from '../agent/chat/hooks.ts';
import type { BoardHooks } from '../publishing/board/parts.ts';

/**
 * What a room asks of one that is built after it. Who asks declares it, who can do it answers it from its `offer…`, and
 * `services.ts` joins the two before there is a window.
 */
export interface Hooks extends ChatHooks, BoardHooks {}
