import { defineMessages } from '../../../shared/messages/translate.ts';
import en from './iosCheckMessages/en.json' with { type: 'json' };
import id from './iosCheckMessages/id.json' with { type: 'json' };
import zh from './iosCheckMessages/zh.json' with { type: 'json' };

export const iosCheckMessages = defineMessages({ zh, en, id });
