import { defineMessages } from '../../shared/messages/translate.ts';
import en from './reviewVideoMessages/en.json' with { type: 'json' };
import id from './reviewVideoMessages/id.json' with { type: 'json' };
import zh from './reviewVideoMessages/zh.json' with { type: 'json' };

export const reviewVideoMessages = defineMessages({ zh, en, id });
