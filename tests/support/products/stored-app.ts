import { join } from 'node:path';
import { replaceFile } from '../../../common/files/writing/replace-file.ts';
import { writeFiles } from '../../../main/projects/projects.fixture.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import { conversationOf } from './stored-products.ts';

const expo = {
  name: 'Tide',
  slug: 'tide',
  version: '1.0.0',
  ios: { bundleIdentifier: 'com.tide.app', supportsTablet: true },
  android: { package: 'com.tide.app' },
};

/** Lays down the app `tide` as if it had been made here. It needs no packages: its server is a plain page. */
export async function storeApp(projectsRoot: string): Promise<void> {
  const dir = await writeFiles(join(projectsRoot, 'tide'), {
    'package.json': JSON.stringify({ name: 'tide' }),
    'app.json': JSON.stringify({ expo }),
    'server/index.html': '<h1>Tide</h1>',
    '.velmora/chat.json': JSON.stringify({
      messages: conversationOf(['An app for the tides', 'Here it is.']).map((message) =>
        message.role === 'assistant' ? { ...message, sha: '1'.repeat(40) } : message,
      ),
      history: [],
    }),
  });
  const createdAt = new Date().toISOString();
  const names = { id: 'tide', name: 'Tide', slug: 'tide' };
  const record: ProjectRecord = {
    ...names,
    dir,
    kind: 'mobile',
    mode: 'app',
    template: 'mobile-expo',
    createdAt,
    updatedAt: createdAt,
  };
  await replaceFile(join(projectsRoot, 'index.json'), JSON.stringify([record]));
}
