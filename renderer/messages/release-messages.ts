import { defineMessages } from '../../shared/messages/translate.ts';
import en from './releaseMessages/en.json' with { type: 'json' };
import id from './releaseMessages/id.json' with { type: 'json' };
import zh from './releaseMessages/zh.json' with { type: 'json' };

export const releaseMessages = defineMessages({ zh, en, id });
