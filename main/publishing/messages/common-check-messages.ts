import { defineMessages } from '../../../shared/messages/translate.ts';
import en from './commonCheckMessages/en.json' with { type: 'json' };
import id from './commonCheckMessages/id.json' with { type: 'json' };
import zh from './commonCheckMessages/zh.json' with { type: 'json' };

export const commonCheckMessages = defineMessages({ zh, en, id });
