import '../../pieces/pieces.css';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { Button, LinkButton } from '../../../ui/controls/button.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { CustomSelect } from '../../../ui/menus/select.tsx';
import { Modal } from '../../../ui/modal/modal.tsx';
import { Failure } from '../../../ui/notices/failure.tsx';
import { useSimulator } from './use-simulator.ts';

interface SimulatorShotsProps {
  projectId: string;
  /** How many more may be added. */
  max: number;
  disabled?: boolean;
  onUse: (dataUrls: string[]) => Promise<unknown>;
  /** Each new number opens the dialog and the simulator. */
  openSignal?: number;
}

type Simulator = ReturnType<typeof useSimulator>;

/** Nothing on a computer that is not a Mac. */
export function SimulatorShotsButton({
  projectId,
  max,
  disabled,
  onUse,
  openSignal = 0,
}: SimulatorShotsProps) {
  const t = useT(releaseMessages);
  const sim = useSimulator(projectId, openSignal);
  const problem = sim.status?.problem;
  if (!sim.status || problem === 'notMac') return null;
  const n = sim.shots.length;
  const actions = problem ? (
    <Button look="primary" busy={sim.doing === 'check'} onClick={sim.show}>
      {t(sim.doing === 'check' ? 'sim.checking' : 'sim.recheck')}
    </Button>
  ) : (
    <>
      <small className="muted">{t('sim.count', { n, max })}</small>
      <Button look="primary" disabled={sim.busy || !n} onClick={() => sim.handOver(onUse)}>
        {sim.doing === 'use' ? t('sim.using') : t('sim.use', { n })}
      </Button>
    </>
  );
  return (
    <>
      <Button size="small" disabled={disabled} onClick={sim.show}>
        {t('sim.entry')}
      </Button>
      {sim.isOpen && (
        <Modal title={t('sim.title')} className="sim-shots" onClose={sim.close} actions={actions}>
          {problem ? (
            <>
              <b>{t(`sim.problem.${problem}`)}</b>
              <ol className="numbered">
                {([1, 2, 3] as const).map((step) => (
                  <li key={step}>{t(`sim.guide.${problem}.${step}`)}</li>
                ))}
              </ol>
            </>
          ) : (
            <Capturing sim={sim} max={max} />
          )}
          <Failure error={sim.error} />
        </Modal>
      )}
    </>
  );
}

const afterOpenKeys = { simulator: 'sim.afterOpen', hub: 'sim.afterOpenHub', none: 'sim.noWindow' } as const;

function Capturing({ sim, max }: { sim: Simulator; max: number }) {
  const t = useT(releaseMessages);
  const { device, shots, busy, doing, shownIn } = sim;
  return (
    <>
      <p className="muted">{t('sim.how')}</p>
      <div className="acts">
        <CustomSelect
          value={device?.udid ?? ''}
          options={sim.devices.map(({ udid, name, booted }) => ({
            value: udid,
            label: name,
            hint: booted ? t('sim.booted') : undefined,
          }))}
          disabled={busy}
          onChange={sim.choose}
        />
        <Button disabled={busy || !device} onClick={sim.launch}>
          {t(doing === 'open' ? 'sim.opening' : 'sim.open')}
        </Button>
        <Button look="soft" disabled={busy || !device || shots.length >= max} onClick={sim.capture}>
          {t(doing === 'shot' ? 'sim.capturing' : 'sim.capture')}
        </Button>
      </div>
      {shownIn !== undefined && !shots.length && (
        <p className="remark">{t(afterOpenKeys[shownIn ?? 'none'], { name: device?.name })}</p>
      )}
      <ul className="release-shots">
        {shots.map(({ id, dataUrl }) => (
          <li key={id}>
            <img src={dataUrl} alt={t('release.screenshot')} />
            <LinkButton disabled={busy} onClick={() => sim.remove(id)}>
              {t('sim.remove')}
            </LinkButton>
          </li>
        ))}
      </ul>
    </>
  );
}
