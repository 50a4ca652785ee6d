import { defineMessages } from '../../shared/messages/translate.ts';
import en from './pushKeyMessages/en.json' with { type: 'json' };
import id from './pushKeyMessages/id.json' with { type: 'json' };
import zh from './pushKeyMessages/zh.json' with { type: 'json' };

export const pushKeyMessages = defineMessages({ zh, en, id });
