import { defineMessages } from '../../shared/messages/translate.ts';
import en from './gameMessages/en.json' with { type: 'json' };
import id from './gameMessages/id.json' with { type: 'json' };
import zh from './gameMessages/zh.json' with { type: 'json' };

export const gameMessages = defineMessages({ zh, en, id });
