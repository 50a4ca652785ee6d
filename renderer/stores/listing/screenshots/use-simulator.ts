import { useEffect, useState } from 'react';
import type { SimulatorStatus } from '../../../../shared/bridge/areas/preview.ts';
import { velmora } from '../../../ui/bridge.ts';
import { useAction } from '../../../ui/hooks/use-action.ts';
import { useLatest } from '../../../ui/hooks/use-latest.ts';

/** The simulator's devices, and the screens taken from one of them until they are used. */
export function useSimulator(projectId: string, openSignal: number) {
  const [isOpen, setOpen] = useState(false);
  const [status, setStatus] = useState<SimulatorStatus>();
  const [wanted, setWanted] = useState('');
  const [shots, setShots] = useState<{ id: string; dataUrl: string }[]>([]);
  const [shownIn, setShownIn] = useState<'simulator' | 'hub' | null>();
  const [doing, setDoing] = useState<'check' | 'open' | 'shot' | 'use'>();
  const { run, busy, error } = useAction((name: typeof doing, work: () => Promise<void>) => {
    setDoing(name);
    return work();
  });
  const devices = status?.devices.filter(({ hasApp }) => hasApp) ?? [];
  const device = devices.find(({ udid }) => udid === wanted) ?? devices[0];

  const check = async () => setStatus(await velmora.simStatus(projectId));
  const launch = async (udid: string) => setShownIn((await velmora.simOpen(projectId, udid)).window);
  const openAtOnce = useLatest(async () => {
    const found = await velmora.simStatus(projectId);
    setStatus(found);
    const first = found.devices.find(({ hasApp }) => hasApp);
    if (found.problem || !first) return;
    setWanted(first.udid);
    await launch(first.udid);
  });

  useEffect(() => {
    // without an answer the simulator is simply not offered
    velmora.simStatus(projectId).then(setStatus, () => {});
  }, [projectId]);
  useEffect(() => {
    if (!openSignal) return;
    setOpen(true);
    run('open', openAtOnce.current);
  }, [openSignal, run, openAtOnce]);

  return {
    isOpen,
    status,
    devices,
    device,
    shots,
    shownIn,
    busy,
    error,
    doing: busy ? doing : undefined,
    show() {
      setOpen(true);
      run('check', check);
    },
    close: () => setOpen(false),
    choose(udid: string) {
      setWanted(udid);
      setShownIn(undefined);
    },
    launch: () => device && run('open', () => launch(device.udid)),
    capture: () =>
      device &&
      run('shot', async () => {
        const dataUrl = await velmora.simCapture(device.udid);
        setShots((now) => [...now, { id: crypto.randomUUID(), dataUrl }]);
      }),
    remove: (id: string) => setShots(shots.filter((shot) => shot.id !== id)),
    handOver: (onUse: (dataUrls: string[]) => Promise<unknown>) =>
      run('use', async () => {
        await onUse(shots.map(({ dataUrl }) => dataUrl));
        setShots([]);
        setOpen(false);
      }),
  };
}
