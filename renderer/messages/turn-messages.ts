import { defineMessages } from '../../shared/messages/translate.ts';
import en from './turnMessages/en.json' with { type: 'json' };
import id from './turnMessages/id.json' with { type: 'json' };
import zh from './turnMessages/zh.json' with { type: 'json' };

export const turnMessages = defineMessages({ zh, en, id });
