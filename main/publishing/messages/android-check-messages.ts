import { defineMessages } from '../../../shared/messages/translate.ts';
import en from './androidCheckMessages/en.json' with { type: 'json' };
import id from './androidCheckMessages/id.json' with { type: 'json' };
import zh from './androidCheckMessages/zh.json' with { type: 'json' };

export const androidCheckMessages = defineMessages({ zh, en, id });
