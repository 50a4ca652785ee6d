import en from './publishMessages/en.json' with { type: 'json' };
import id from './publishMessages/id.json' with { type: 'json' };
import zh from './publishMessages/zh.json' with { type: 'json' };
import { defineMessages } from './translate.ts';

export const publishMessages = defineMessages({ zh, en, id });
