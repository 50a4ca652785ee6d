/*
 * Describes the calls a page can make about a project's conversation, along with replies, memory
 * and pictures. Nothing is sent from here: `request` and `event` only build plain records of a
 * channel and, for requests, a `send` function that packs the arguments. `sentArguments` later
 * runs that function to find what the handler receives. Parameters and answers are typed
 * `unknown`, so the compiler checks no values and callers must narrow each answer themselves.
 */
import { ipcChannels } from './channels.ts';
import { event, request } from './contract.ts';

/**
 * Several values travel as one record and a lone value travels bare: `chatSteer('p', 'x')` sends
 * `{ projectId: 'p', text: 'x' }`, while `chatAbort('p')` sends `'p'`. In `chatHistory` only a
 * missing or `undefined` `includeShots` becomes true; `false` and `null` are passed on.
 * `onSessionEvent` has no `send`, since the page gives it a listener instead.
 */
export const chat = {
  chatDeleteExchange: request(ipcChannels.chatDeleteExchange, (projectId: unknown, messageId: unknown) => ({
    projectId,
    messageId,
  })).answers<unknown>(),
  chatClear: request(ipcChannels.chatClear, (projectId: unknown) => projectId).answers<unknown>(),
  chatPage: request(ipcChannels.chatPage, (projectId: unknown, before: unknown, revision: unknown) => ({
    projectId,
    before,
    revision,
  })).answers<unknown>(),
  chatShots: request(ipcChannels.chatShots, (projectId: unknown, messageIds: unknown) => ({
    projectId,
    messageIds,
  })).answers<unknown>(),
  chatMemory: request(ipcChannels.chatMemory, (projectId: unknown, text: unknown) => ({
    projectId,
    text,
  })).answers<unknown>(),
  chatHistory: request(ipcChannels.chatHistory, (projectId: unknown, includeShots = true) => ({
    projectId,
    includeShots,
  })).answers<unknown>(),
  chatSend: request(ipcChannels.chatSend, (projectId: unknown, text: unknown, images: unknown) => ({
    projectId,
    text,
    images,
  })).answers<unknown>(),
  chatSteer: request(ipcChannels.chatSteer, (projectId: unknown, text: unknown) => ({
    projectId,
    text,
  })).answers<unknown>(),
  chatUnsteer: request(ipcChannels.chatUnsteer, (projectId: unknown, id: unknown) => ({
    projectId,
    id,
  })).answers<unknown>(),
  chatAbort: request(ipcChannels.chatAbort, (projectId: unknown) => projectId).answers<unknown>(),
  productChatSend: request(
    ipcChannels.productChatSend,
    (projectId: unknown, scope: unknown, text: unknown, images: unknown) => ({
      projectId,
      scope,
      text,
      images,
    }),
  ).answers<unknown>(),
  productChatAbort: request(
    ipcChannels.productChatAbort,
    (projectId: unknown) => projectId,
  ).answers<unknown>(),
  pickImages: request(ipcChannels.imagesPick).answers<unknown>(),
  personalMemory: request(ipcChannels.personalMemory, (markdown: unknown) => markdown).answers<unknown>(),
  rateReply: request(
    ipcChannels.replyRate,
    (projectId: unknown, messageId: unknown, rating: unknown, reason: unknown) => ({
      projectId,
      messageId,
      rating,
      reason,
    }),
  ).answers<unknown>(),
  saveReply: request(ipcChannels.replySave, (projectId: unknown, text: unknown, at: unknown) => ({
    projectId,
    text,
    at,
  })).answers<unknown>(),
  onSessionEvent: event<unknown>(ipcChannels.sessionEvent),
};
