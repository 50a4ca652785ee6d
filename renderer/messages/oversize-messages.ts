import { defineMessages } from '../../shared/messages/translate.ts';
import en from './oversizeMessages/en.json' with { type: 'json' };
import id from './oversizeMessages/id.json' with { type: 'json' };
import zh from './oversizeMessages/zh.json' with { type: 'json' };

export const oversizeMessages = defineMessages({ zh, en, id });
