import { join } from 'node:path';
import { expect, test } from 'vitest';
import { writeFiles } from '../../main/projects/projects.fixture.ts';
import { expoApp } from '../../main/publishing/board/board.fixture.ts';
import { bridgeOf, signIn } from '../support/agent.ts';
import { findProcesses } from '../support/machine/processes.ts';
import { consoleProfileOf, signInToConsole } from '../support/stand-ins/stand-in-console.ts';
import { startTova } from '../support/start-tova.ts';

test('with an own account, one sign-in serves to create the app and to enter its testers', async () => {
  const tova = await startTova();
  const bridge = bridgeOf(tova.page);
  const profile = consoleProfileOf(tova.computer);
  await signIn(tova);
  await tova.cloud.settings({ storeAppMissing: 'own' });
  const path = await writeFiles(join(tova.computer.home, 'tide'), expoApp());
  const { token } = await bridge.publishPrepare({ origin: 'folder', path });
  const { id } = await bridge.publishCreate({ token, name: 'Tide', appRoot: '.', targets: ['android'] });
  await bridge.storePackageSet(id, 'com.example.tide');

  await bridge.requestPlayCreation(id, 'own');
  await expect(bridge.createPlayAppLocal(id)).rejects.toThrow('accept the declarations');
  await bridge.confirmPlayCreation(id, {
    version: 'play-create-v1',
    targetTrack: 'closed',
    appName: 'Tide',
    package: 'com.example.tide',
    locale: 'en-US',
    appType: 'app',
    pricing: 'free',
    developerPolicy: true,
    exportCompliance: true,
  });
  await tova.cloud.answer({ method: 'PATCH', path: '/api/apps/*/play-creation', status: 503 });
  const created = bridge.createPlayAppLocal(id);
  await signInToConsole(profile);
  await expect(bridge.createPlayAppLocal(id)).rejects.toThrow('already open');
  await bridge.playLoginDone();
  await expect(created).rejects.toThrow('503');
  // Google Play would refuse to create it once more.
  expect(await bridge.createPlayAppLocal(id)).toMatchObject({ status: 'done' });

  const { draft, revision } = await bridge.releaseWorkflow(id);
  const saved = await bridge.saveReleaseDraft(
    id,
    { ...draft, credential: 'own', testers: ['omar@example.com'], markets: { test: ['ID'], production: [] } },
    revision,
  );
  await bridge.requestReleaseAction(id, 'testers', saved.revision, 'own');
  await expect
    .poll(() => bridge.releaseWorkflow(id))
    .toMatchObject({ testers: { status: 'verified' }, testersApplied: true });
  await expect.poll(() => findProcesses(profile)).toEqual([]);
  expect(await bridge.prodAccessDraft(id)).toMatchObject({
    where: 'local',
    draft: { facts: { testersListed: 1 } },
  });
  expect(await bridge.playGrantState(id)).toMatchObject({ hosted: false });

  await bridge.openPlayConsole('https://example.com/console/');
  expect(await findProcesses(profile)).not.toEqual([]);
  await tova.closeWindow();
  await expect.poll(() => tova.computer.running()).toEqual([]);
});
