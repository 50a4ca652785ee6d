import './tuning.css';
import { useEffect, useState } from 'react';
import { turnMessages } from '../../../messages/turn/turn-messages.ts';
import { velmora } from '../../../ui/bridge.ts';
import { Button } from '../../../ui/controls/button.tsx';
import { useAction } from '../../../ui/hooks/use-action.ts';
import { useT } from '../../../ui/language/locale.ts';
import { tellPage } from '../page/preview-frame.ts';
import { usePageMessages } from '../page/use-page-messages.ts';
import { TunePanel } from './tune-panel.tsx';
import { type TuneValues, type Tuning, valuesOf, withChanges, withSaved, withSchema } from './tune-state.ts';

const sayTuneHello = () => tellPage({ type: 'tova-tune:hello' });

/** Sliders for the values that the running game offers; nothing while it offers none. */
export function GameTuneDock({ projectId }: { projectId: string }) {
  const t = useT(turnMessages);
  const [open, setOpen] = useState(false);
  const [tuning, setTuning] = useState<Tuning>({ items: [], changes: {} });
  const [note, setNote] = useState('');

  useEffect(sayTuneHello, []);
  usePageMessages((message) => {
    if (message.type === 'tova-tune:schema') setTuning((now) => withSchema(now, message.items));
  });
  // Also reaches a game that has loaded anew, which would otherwise forget what is not saved yet.
  useEffect(() => tellPage({ type: 'tova-tune:set', values: valuesOf(tuning) }), [tuning]);

  const save = useAction(async () => {
    const { changes } = tuning;
    const { ok, missing } = await velmora.saveGameTune(projectId, changes);
    setTuning((now) => withSaved(now, changes, missing));
    setNote(ok ? t('tune.saved') : t('tune.saveFail', { count: missing.length }));
  });
  const change = (changes: TuneValues) => {
    setTuning(withChanges(tuning.items, changes));
    setNote('');
    if (!save.busy) save.clearError();
  };

  if (tuning.items.length === 0) return null;
  return (
    <div className="tune-dock">
      <Button
        className="tune-fab"
        icon="sliders"
        title={t('tune.open')}
        aria-label={t('tune.open')}
        aria-expanded={open}
        onClick={() => setOpen(!open)}
      >
        <span>{t('tune.open')}</span>
      </Button>
      {open && (
        <TunePanel
          items={tuning.items}
          values={valuesOf(tuning)}
          note={note}
          error={save.error}
          changed={Object.keys(tuning.changes).length > 0}
          onSet={(key, value) => change({ ...tuning.changes, [key]: value })}
          onReset={() => change({})}
          onSave={save.run}
          onClose={() => setOpen(false)}
        />
      )}
    </div>
  );
}
