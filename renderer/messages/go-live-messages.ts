import { defineMessages } from '../../shared/messages/translate.ts';
import en from './goLiveMessages/en.json' with { type: 'json' };
import id from './goLiveMessages/id.json' with { type: 'json' };
import zh from './goLiveMessages/zh.json' with { type: 'json' };

export const goLiveMessages = defineMessages({ zh, en, id });
