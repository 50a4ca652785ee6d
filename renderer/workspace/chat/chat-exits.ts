import { createContext, useContext } from 'react';
import type { AssistantMessage } from '../../../shared/records/chat-message.ts';

/** The ways from the chat to other screens. A control whose way is missing is not drawn. */
export interface ChatExits {
  /** The environment variables of the selected endpoint. */
  openEnv?: () => void;
  /** Starts the step that a reply proposes. */
  confirmAction?: (message: AssistantMessage) => void;
}

export const ChatExitsContext = createContext<ChatExits>({});

export const useChatExits = (): ChatExits => useContext(ChatExitsContext);
