import { defineMessages } from '../../shared/messages/translate.ts';
import en from './inspireMessages/en.json' with { type: 'json' };
import id from './inspireMessages/id.json' with { type: 'json' };
import zh from './inspireMessages/zh.json' with { type: 'json' };

export const inspireMessages = defineMessages({ zh, en, id });
