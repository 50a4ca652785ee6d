import { mkdir, readdir, readFile, rename, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { pollUntil } from '../../common/waiting/poll-until.ts';
import { findBrowser } from '../../desktop/browser/find.ts';
import { controlCloud } from '../../dev/cloud/control/client.ts';
import { startCloud } from '../../dev/cloud/server.ts';
import { packageApplication } from '../../scripts/package/package-application.ts';
import { bridgeOf, signIn } from '../support/agent.ts';
import { attachToWindow } from '../support/attach-to-window.ts';
import { makeComputer } from '../support/machine/computer.ts';
import { findProcesses } from '../support/machine/processes.ts';

/** A computer with 0.1.0 on it, whose cloud offers 0.1.1. */
async function installOlderVersion() {
  const computer = await makeComputer({ keyring: true, ownStore: true });
  const stateFolder = join(computer.home, 'cloud');
  await mkdir(stateFolder);
  const running = await startCloud({ port: 0, stateFolder });
  const release = {
    cloudUrl: running.url,
    version: '0.1.1',
    notes: 'Faster\n<b>Calmer</b>',
    out: stateFolder,
  };
  const made = await packageApplication(release);
  const folder = join(computer.home, 'my programs');
  await rename(made.application, folder);
  const manifest = join(folder, 'resources/app/package.json');
  await writeFile(manifest, (await readFile(manifest, 'utf8')).replace('0.1.1', '0.1.0'));
  onTestFinished(async () => {
    // The updated application is nobody's child.
    const own = () => findProcesses(join(folder, 'resources'));
    const end = async () => {
      const left = await own();
      for (const { pid } of left) {
        try {
          process.kill(pid);
        } catch {
          // It has ended since it was found.
        }
      }
      return left.length === 0 || undefined;
    };
    await pollUntil(end, { everyMs: 100, timeoutMs: 60_000 });
    await running.close();
  });

  // A packaged application opens no port for tests, so its browser does.
  const browser = join(computer.home, 'tools/browser');
  await writeFile(browser, `#!/bin/sh\nexec '${findBrowser()}' --remote-debugging-port=0 "$@"\n`, {
    mode: 0o755,
  });
  const env = { CHROMIUM_PATH: browser, PATH: '/usr/bin:/bin' };
  computer.launch({ installed: join(folder, 'tova'), env });
  return { computer, folder, url: running.url, feed: join(made.feed, 'latest.yml') };
}

test.runIf(process.platform === 'linux')(
  'a packaged application refuses a damaged update, takes a sound one and comes back with all it had',
  async () => {
    const { computer, folder, url, feed } = await installOlderVersion();
    const licences = await readFile(join(folder, 'resources/licences.txt'), 'utf8');
    for (const shipped of ['es-git', 'react-dom', '@fontsource-variable/noto-sans-sc', '@pnpm/exe.', 'node-'])
      expect(licences).toContain(`\n${shipped}`);
    const cloud = controlCloud(url);
    const sound = await readFile(feed, 'utf8');
    await writeFile(feed, sound.replace(/sha512: .{8}/, 'sha512: AAAAAAAA'));
    const portFile = join(computer.userData, 'browser/window/DevToolsActivePort');
    const page = await attachToWindow(portFile);
    const old = bridgeOf(page);
    await signIn({ page, cloud });
    const project = await old.createProject('Tool shed', 'web');

    await old.updateCheck();
    await expect
      .poll(() => old.updateState())
      .toMatchObject({ status: 'error', error: expect.stringContaining('damaged') });
    expect(await readdir(join(computer.userData, 'updates'))).toEqual([]);

    await writeFile(feed, sound);
    await rm(portFile);
    await old.updateDownload();
    expect(await old.updateState()).toMatchObject({
      status: 'downloaded',
      version: '0.1.1',
      notes: 'Faster\nCalmer',
    });
    // The application may be gone before it has answered.
    await Promise.race([old.updateInstall().catch(() => {}), page.waitForEvent('close')]);

    const updated = bridgeOf(await attachToWindow(portFile));
    expect(await updated.getAppInfo()).toMatchObject({
      version: '0.1.1',
      pnpmBin: expect.stringContaining(folder),
    });
    expect(await updated.authState()).toMatchObject({ user: { email: 'nina@example.com' } });
    expect(await updated.listProjects()).toMatchObject([{ id: project.id }]);
    expect(await updated.previewStart(project.id)).toMatchObject({ status: 'ready' });
    expect(await (await fetch(`${url}/download/win`)).text()).toContain('Tova-0.1.1-linux');
  },
);
