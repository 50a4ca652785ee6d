import { defineMessages } from '../../shared/messages/translate.ts';
import en from './prodAccessMessages/en.json' with { type: 'json' };
import id from './prodAccessMessages/id.json' with { type: 'json' };
import zh from './prodAccessMessages/zh.json' with { type: 'json' };

export const prodAccessMessages = defineMessages({ zh, en, id });
