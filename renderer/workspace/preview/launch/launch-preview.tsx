import './launch-preview.css';
import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import type { ProjectRecord } from '../../../../shared/records/project.ts';
import { workspaceMessages } from '../../../messages/workspace/workspace-messages.ts';
import { Button } from '../../../ui/controls/button.tsx';
import { CloseButton } from '../../../ui/controls/close-button.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { sendMessage } from '../../sending/send-message.ts';
import { useBusy } from '../../state/turns.ts';
import { deviceOs, type PreviewDevice } from '../frames/devices.ts';
import { PageFrame } from '../frames/page-frame.tsx';
import { PhoneFrame } from '../frames/phone-frame.tsx';
import { usePageMessages } from '../page/use-page-messages.ts';
import { LaunchSimulation } from './drawing/launch-simulation.tsx';
import { PhoneStatusBar } from './drawing/phone-status-bar.tsx';
import { useLaunchAssets } from './launch-assets.ts';
import { buildLaunchModel } from './launch-model.ts';
import { launchSimEvent, readLaunchSimAuto } from './launch-switches.ts';
import { statusBarBackground, statusBarTone } from './status-bar-color.ts';

/** Both last as long as the window. */
const launchAutoPlayed = new Set<string>();
const launchTipDismissed = new Set<string>();

interface LaunchPreviewProps {
  project: ProjectRecord;
  device: PreviewDevice;
  src: string;
  /** Changes when the app's files may have. */
  refreshKey: unknown;
}

/** How often the person has asked to see the launch. */
function useReplays(): number {
  const [count, setCount] = useState(0);
  useEffect(() => {
    const replay = () => setCount((now) => now + 1);
    window.addEventListener(launchSimEvent, replay);
    return () => window.removeEventListener(launchSimEvent, replay);
  }, []);
  return count;
}

/** An app as its users meet it. Mount it anew for another project or address. */
export function LaunchPreview({ project, device, src, refreshKey }: LaunchPreviewProps) {
  const skin = deviceOs(device.id);
  const loaded = useLaunchAssets(project.id, refreshKey, useReplays());
  const view = loaded && buildLaunchModel(loaded.assets, project.name, skin);

  // Run 0 is the one that plays by itself; the replays count on from there.
  const key = `${project.id}|${src}`;
  const [playsByItself] = useState(() => readLaunchSimAuto() && !launchAutoPlayed.has(key));
  useLayoutEffect(() => {
    if (playsByItself) launchAutoPlayed.add(key);
  }, [playsByItself, key]);
  const run = loaded && (loaded.replay > 0 || playsByItself) ? loaded.replay : undefined;
  const [endedRun, setEndedRun] = useState<number>();

  const hasLoaded = useRef(false);
  const [topColor, setTopColor] = useState<string | null>(null);
  usePageMessages((message) => message.type === 'tova:top-color' && setTopColor(message.color));
  const background = statusBarBackground(topColor, loaded?.assets.appJson);
  const tone = statusBarTone(background);

  return (
    <>
      <PhoneFrame device={device} app>
        <div className={`lp-screen tone-${tone}`}>
          <PhoneStatusBar tone={tone} background={background} />
          <PageFrame
            src={src}
            onLoad={() => {
              hasLoaded.current = true;
            }}
          />
          {skin === 'ios' && <i className="lp-home-bar" />}
          {view && run !== endedRun && (
            <LaunchSimulation
              key={run}
              view={view}
              skin={skin}
              isLoaded={() => hasLoaded.current}
              onDone={() => setEndedRun(run)}
            />
          )}
          <i className="lp-camera" />
        </div>
      </PhoneFrame>
      {view?.tip && endedRun !== undefined && <LaunchTip projectId={project.id} kind={view.tip} />}
    </>
  );
}

function LaunchTip({ projectId, kind }: { projectId: string; kind: 'missing' | 'default' }) {
  const t = useT(workspaceMessages);
  const busy = useBusy();
  const [shown, setShown] = useState(!launchTipDismissed.has(projectId));
  if (!shown) return null;
  const close = () => {
    launchTipDismissed.add(projectId);
    setShown(false);
  };
  const design = () => {
    close();
    void sendMessage(t('launch.designPrompt'));
  };
  return (
    <div className="lp-tip" role="status">
      <p>{t(kind === 'missing' ? 'launch.tipMissing' : 'launch.tipDefault')}</p>
      <Button look="soft" size="small" disabled={busy} onClick={design}>
        {t('launch.design')}
      </Button>
      <CloseButton onClick={close} />
    </div>
  );
}
