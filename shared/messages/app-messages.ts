import en from './appMessages/en.json' with { type: 'json' };
import id from './appMessages/id.json' with { type: 'json' };
import zh from './appMessages/zh.json' with { type: 'json' };
import { defineMessages } from './translate.ts';

export const appMessages = defineMessages({ zh, en, id });
