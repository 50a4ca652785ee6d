import { execFile } from 'node:child_process';
import { mkdtemp, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { pathExists } from '../../../common/files/walk-files.ts';
import { asObject, fieldOf } from '../../../shared/as-object.ts';
import type { SimulatorDevice, SimulatorStatus } from '../../../shared/bridge/areas/preview.ts';
import { AppError } from '../../operations/errors.ts';
import { pngAddress } from './album.ts';

/** Answers what the tool printed, without its warnings; fails when the tool does. */
export type RunTool = (program: string, args: string[]) => Promise<string>;

const runTool: RunTool = async (program, args) =>
  (await promisify(execFile)(program, args, { timeout: 60_000, maxBuffer: 16 * 2 ** 20 })).stdout;

const isDeviceId = (value: unknown): value is string =>
  typeof value === 'string' && /^[\da-f][\da-f-]{35}$/i.test(value);
const isBundleId = (value = '') => /^[a-z\d][a-z\d.-]{2,154}$/i.test(value);

/** The iPhone simulators of Xcode. */
export function makeSimulator({ platform = process.platform, run = runTool } = {}) {
  const simctl = (...args: string[]) => run('/usr/bin/xcrun', ['simctl', ...args]);

  async function withApp(device: SimulatorDevice, bundleId: string): Promise<SimulatorDevice> {
    const folder = (await simctl('get_app_container', device.udid, bundleId, 'app').catch(() => '')).trim();
    if (!folder) return device;
    const has = (path: string) => pathExists(join(folder, path));
    const usesReact = (await has('React.framework')) || (await has('Frameworks/React.framework'));
    // Without its bundle it waits for a development server and shows nothing.
    return { ...device, hasApp: true, ...(usesReact && !(await has('main.jsbundle')) && { devBuild: true }) };
  }

  async function status(bundleId = ''): Promise<Omit<SimulatorStatus, 'nativeOnly'>> {
    if (platform !== 'darwin') return { problem: 'notMac', devices: [] };
    const phones = await simctl('list', 'devices', 'available', '--json')
      .then(iPhonesIn)
      .catch(() => undefined);
    if (!phones?.length) return { problem: phones ? 'noDevice' : 'noXcode', devices: [] };
    const devices = isBundleId(bundleId)
      ? await Promise.all(phones.map((one) => withApp(one, bundleId)))
      : phones;
    devices.sort((a, b) => Number(b.hasApp) - Number(a.hasApp) || Number(b.booted) - Number(a.booted));
    const installed = devices.filter(({ hasApp }) => hasApp);
    if (installed.length === 0) return { problem: 'noApp', devices };
    return { problem: installed.every(({ devBuild }) => devBuild) ? 'devBuild' : null, devices };
  }

  async function showWindow(udid: string): Promise<'simulator' | 'hub' | null> {
    const chosen = (await run('/usr/bin/xcode-select', ['-p']).catch(() => '')).trim();
    const developer = chosen || '/Applications/Xcode.app/Contents/Developer';
    const windows = [
      { kind: 'simulator', path: 'Applications/Simulator.app', args: ['--args', '-CurrentDeviceUDID', udid] },
      { kind: 'hub', path: '../Applications/DeviceHub.app', args: [] },
    ] as const;
    for (const { kind, path, args } of windows) {
      if (!(await pathExists(join(developer, path)))) continue;
      // Pictures can be taken without the window.
      await run('/usr/bin/open', ['-a', join(developer, path), ...args]).catch(() => {});
      return kind;
    }
    return null;
  }

  async function open(udid: string, bundleId: string | undefined) {
    if (!bundleId) throw new AppError('sim.noIphone');
    if (!isDeviceId(udid) || !isBundleId(bundleId)) throw new AppError('sim.badIds');
    // It may run already; whether it does in the end, the launch tells.
    await simctl('boot', udid).catch(() => {});
    const window = await showWindow(udid);
    await simctl('bootstatus', udid, '-b').catch(() => {});
    await simctl('launch', udid, bundleId);
    return { window };
  }

  async function capture(udid: string): Promise<string> {
    if (!isDeviceId(udid)) throw new AppError('sim.badDevice');
    const folder = await mkdtemp(join(tmpdir(), 'tova-sim-'));
    const file = join(folder, 'shot.png');
    try {
      await simctl('io', udid, 'screenshot', '--type=png', file);
      return pngAddress(await readFile(file));
    } catch (cause) {
      throw new AppError('sim.notCaptured', undefined, { cause });
    } finally {
      await rm(folder, { recursive: true, force: true });
    }
  }

  return { status, open, capture };
}

function iPhonesIn(list: string): SimulatorDevice[] {
  const runtimes = asObject(fieldOf(JSON.parse(list), 'devices')) ?? {};
  return Object.values(runtimes)
    .flat()
    .flatMap((device) => {
      const { name, udid, state } = asObject(device) ?? {};
      const isPhone = typeof name === 'string' && name.startsWith('iPhone') && isDeviceId(udid);
      return isPhone ? [{ udid, name, booted: state === 'Booted', hasApp: false }] : [];
    });
}
