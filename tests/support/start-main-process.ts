import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { onTestFinished, vi } from 'vitest';
import { createApplication } from '../../desktop/application/create-application.ts';
import { createDesktop } from '../../desktop/system/create-desktop.ts';
import { createWindows } from '../../desktop/windows/create-windows.ts';
import type { controlCloud } from '../../dev/cloud/control/client.ts';
import { startServices } from '../../main/start/services.ts';
import { ErrorReporter } from '../../main/telemetry/error-reporter.ts';
import type { VelmoraBridge } from '../../shared/bridge/index.ts';
import { lendSharedStore } from './machine/shared-store.ts';

/** One computer's whole main process with the bridge as the window's page has it, but no window. It ends with the test. */
export async function startMainProcess(
  cloudUrl: string,
  cloud: ReturnType<typeof controlCloud>,
  layProducts?: (projectsRoot: string) => Promise<unknown>,
) {
  const userData = await mkdtemp(join(tmpdir(), 'tova-main-'));
  const projects = join(userData, 'projects');
  vi.stubEnv('VELMORA_PROJECTS_ROOT', projects);
  vi.stubEnv('VELMORA_UI_LOCALE', 'en');
  await lendSharedStore(userData);
  await layProducts?.(projects);
  // What nobody caught belongs to the test runner, which a test's many main processes share.
  vi.spyOn(ErrorReporter.prototype, 'install').mockReturnValue();
  const quitting: (() => void)[] = [];
  const windows = createWindows({ profiles: join(userData, 'browser'), languages: ['en'] });
  const application = createApplication({ name: 'Tova', version: '1.0.0', packaged: false, userData });
  const { registry } = await startServices({
    application: { ...application, onQuit: (_moment, hook) => void quitting.push(hook) },
    windows,
    desktop: createDesktop({ name: 'Tova', windows }),
    cloudUrl,
    stores: {},
  });
  onTestFinished(async () => {
    for (const hook of quitting) hook();
    await rm(userData, { recursive: true, force: true, maxRetries: 10 });
  });
  const bridge = new Proxy({} as VelmoraBridge, {
    get:
      (_bridge, member: string) =>
      (...args: unknown[]) =>
        registry.answer(member, args, { closed: true, push() {} }),
  });
  async function signIn(email: string) {
    await bridge.authLogout();
    await bridge.authOtpSend(email);
    const [mail] = await cloud.mails(email);
    await bridge.authOtpVerify(email, mail?.code ?? '');
  }
  return { bridge, projects, signIn };
}
