import '../../pieces/pieces.css';
import { useState } from 'react';
import { storeLanguageOf } from '../../../../shared/records/publishing/store-choices.ts';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { velmora } from '../../../ui/bridge.ts';
import { Button } from '../../../ui/controls/button.tsx';
import { classes } from '../../../ui/controls/classes.ts';
import { TextField } from '../../../ui/controls/field.tsx';
import { isComposing } from '../../../ui/controls/input/is-composing.ts';
import { SpinnerLine } from '../../../ui/controls/tide.tsx';
import { useAction } from '../../../ui/hooks/use-action.ts';
import { useLoaded } from '../../../ui/hooks/use-loaded.ts';
import { Icon } from '../../../ui/icons/icon.tsx';
import { useLocale, useT } from '../../../ui/language/locale.ts';
import { Modal } from '../../../ui/modal/modal.tsx';
import {
  type ChoiceId,
  lookupChoiceIds,
  padChoiceOptions,
  type ReleaseChoiceRequest,
} from './release-choice.ts';

export function ReleaseChoiceDialog({ request }: { request: ReleaseChoiceRequest }) {
  const t = useT(releaseMessages);
  const { projectId, field, resolve: done } = request;
  const language = storeLanguageOf[useLocale()];
  const several = field === 'health';
  // without suggestions, the usual options still let the person answer
  const suggest = (hint?: string) =>
    velmora.suggestReleaseChoices(projectId, language, field, hint).catch(() => []);
  const options = useLoaded(request, async () => padChoiceOptions(field, await suggest())).value;
  const [picked, setPicked] = useState<ChoiceId[]>([]);
  const [sentence, setSentence] = useState('');
  const [noMatch, setNoMatch] = useState(false);
  const lookup = useAction(async () => {
    if (!sentence.trim()) return;
    setNoMatch(false);
    const ids = lookupChoiceIds(field, await suggest(sentence.trim()));
    if (ids.length) done(ids);
    else setNoMatch(true);
  });
  const choose = (id: ChoiceId) => {
    if (!several) done([id]);
    else setPicked(picked.includes(id) ? picked.filter((other) => other !== id) : [...picked, id]);
  };

  return (
    <Modal
      title={t(`release.ask.${field}Q`)}
      className="release-choice"
      onClose={() => done(null)}
      actions={
        <>
          <Button onClick={() => done(null)}>{t('release.ask.skip')}</Button>
          {several && (
            <Button look="primary" disabled={lookup.busy || !picked.length} onClick={() => done(picked)}>
              {t('release.ask.use')}
            </Button>
          )}
        </>
      }
    >
      <p className="muted">{t('release.ask.intro')}</p>
      <div className="release-choice-options stack" aria-live="polite">
        {!options && <SpinnerLine>{t('release.ask.loading')}</SpinnerLine>}
        {options?.map(({ id, why }, index) => (
          <Button
            key={id}
            autoFocus={index === 0 && !sentence}
            className={classes(picked.includes(id) && 'on')}
            aria-pressed={several ? picked.includes(id) : undefined}
            disabled={lookup.busy}
            onClick={() => choose(id)}
          >
            <b>{t.built(`release.${several ? 'health' : 'cat'}.${id}`)}</b>
            {why && <small className="muted">{why}</small>}
            {picked.includes(id) && <Icon name="tick" />}
          </Button>
        ))}
      </div>
      <div className="release-choice-other">
        <TextField
          label={t('release.ask.other')}
          placeholder={t(several ? 'release.ask.otherPhHealth' : 'release.ask.otherPhCategory')}
          value={sentence}
          disabled={lookup.busy}
          onChange={({ target }) => setSentence(target.value)}
          onKeyDown={(event) => event.key === 'Enter' && !isComposing(event.nativeEvent) && lookup.run()}
        />
        <Button busy={lookup.busy} disabled={!sentence.trim()} onClick={lookup.run}>
          {t('release.ask.otherGo')}
        </Button>
      </div>
      {noMatch && (
        <p className="field-error" role="alert">
          {t('release.ask.noMatch')}
        </p>
      )}
    </Modal>
  );
}
