import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { TextField } from '../../../ui/controls/field.tsx';
import { dateTimeLabel } from '../../../ui/labels/dates.ts';
import { useT } from '../../../ui/language/locale.ts';
import { GoLiveButton } from '../../go-live/go-live-button.tsx';
import { useGoLiveHold } from '../../go-live/use-go-live-hold.ts';
import { phaseLabel } from '../publish-progress.ts';
import type { Told } from './launch-words.ts';

/** A first time asks for a name in the address; later ones keep it. */
export function Before({ project, cloudApp: { detail }, name, publish, words }: Told) {
  const t = useT(releaseMessages);
  const hold = useGoLiveHold(project);
  const last = !publish.progress && detail?.deployments[0];
  const hint = hold ?? words.text;
  if (detail) {
    return (
      <section>
        <h2>{words.title}</h2>
        {last && (
          <p>
            {t('publish.last', { time: dateTimeLabel(last.created_at), status: phaseLabel(t, last.status) })}
          </p>
        )}
        <p>{hint}</p>
        <div className="acts">
          <GoLiveButton project={project} look="primary" onClick={publish.start}>
            {words.act}
          </GoLiveButton>
        </div>
      </section>
    );
  }
  return (
    <form
      onSubmit={(event) => {
        event.preventDefault();
        publish.start();
      }}
    >
      <TextField
        label={t('publish.slugLabel')}
        help={t('publish.slugHint')}
        placeholder="my-app"
        spellCheck={false}
        value={name.slug}
        onChange={(event) => name.edit(event.target.value)}
      />
      <div className="spread">
        <small className="faint">{hint}</small>
        <GoLiveButton project={project} type="submit" look="primary">
          {words.act}
        </GoLiveButton>
      </div>
    </form>
  );
}
