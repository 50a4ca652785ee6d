import { defineMessages } from '../../shared/messages/translate.ts';
import en from './renameMessages/en.json' with { type: 'json' };
import id from './renameMessages/id.json' with { type: 'json' };
import zh from './renameMessages/zh.json' with { type: 'json' };

export const renameMessages = defineMessages({ zh, en, id });
