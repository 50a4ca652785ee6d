import { defineMessages } from '../../shared/messages/translate.ts';
import en from './workspaceMessages/en.json' with { type: 'json' };
import id from './workspaceMessages/id.json' with { type: 'json' };
import zh from './workspaceMessages/zh.json' with { type: 'json' };

export const workspaceMessages = defineMessages({ zh, en, id });
