import { defineMessages } from '../../shared/messages/translate.ts';
import en from './techMessages/en.json' with { type: 'json' };
import id from './techMessages/id.json' with { type: 'json' };
import zh from './techMessages/zh.json' with { type: 'json' };

export const techMessages = defineMessages({ zh, en, id });
