import type { ReactNode } from 'react';
import { assumedDeclarations } from '../../../../../shared/records/publishing/store-choices.ts';
import { releaseMessages } from '../../../../messages/release/release-messages.ts';
import { Button, LinkButton } from '../../../../ui/controls/button.tsx';
import { classes } from '../../../../ui/controls/classes.ts';
import { TextArea, TextField } from '../../../../ui/controls/field.tsx';
import { useAction } from '../../../../ui/hooks/use-action.ts';
import { dateTimeLabel } from '../../../../ui/labels/dates.ts';
import { useT } from '../../../../ui/language/locale.ts';
import { CustomSelect } from '../../../../ui/menus/select.tsx';
import { isNewsMismatch } from '../../../listing/content-defaults.ts';
import { fieldLabel } from '../../../pieces/release-words.ts';
import { type ContentQuestion, isUnanswered } from '../listing-sections.ts';
import { useListing } from '../use-listing.ts';

const without = (assumed: readonly string[] | undefined, confirmed: readonly string[]) =>
  (assumed ?? []).filter((question) => !confirmed.includes(question));

export function ContentSection() {
  const t = useT(releaseMessages);
  const {
    draft: { content, listing },
    editContent,
  } = useListing();
  const assumed = content.assumed ?? [];
  return (
    <>
      {assumed.length > 0 && (
        <p className="acts release-assumed">
          <span className="muted">{t('release.assumedHint', { n: assumed.length })}</span>
          <LinkButton onClick={() => editContent({ assumed: without(assumed, assumedDeclarations) })}>
            {t('release.assumedConfirmAll')}
          </LinkButton>
        </p>
      )}
      <ul className="release-asks">
        <Question name="ads" />
        <Question name="dataCollection">
          {content.dataCollection === 'yes' && (
            <TextArea
              label={t('release.field.dataDetails')}
              value={content.dataDetails}
              onChange={({ target }) => editContent({ dataDetails: target.value })}
            />
          )}
        </Question>
        <Question name="audience">
          {assumed.includes('audience') && <p className="remark">{t('release.audienceSuggest')}</p>}
        </Question>
        <Question name="login">{content.login === 'yes' && <ReviewLoginFields />}</Question>
        <Question name="news">
          {isNewsMismatch(content, listing.category) && (
            <p className="field-error">{t('release.newsMismatch')}</p>
          )}
          {content.news === 'yes' && <p className="remark">{t('release.newsSourceHint')}</p>}
        </Question>
        <Question name="userInteraction" />
      </ul>
    </>
  );
}

const audiences = ['unknown', 'adults', 'children', 'mixed'] as const;
const answers = ['unknown', 'yes', 'no'] as const;

function Question({ name, children }: { name: ContentQuestion; children?: ReactNode }) {
  const t = useT(releaseMessages);
  const {
    draft: { content },
    editContent,
  } = useListing();
  const assumed = without(content.assumed, [name]);
  const options: { value: string; label: string }[] =
    name === 'audience'
      ? audiences.map((value) => ({ value, label: t(`release.audience.${value}`) }))
      : answers.map((value) => ({
          value,
          label: t(value === 'unknown' ? 'release.choose' : `release.${value}`),
        }));
  return (
    <li className={classes(isUnanswered(content, name) && 'release-unanswered')}>
      <div>
        {t(`release.field.${name}`)}{' '}
        {content.assumed?.includes(name) && (
          <small className="wanted">
            {t('release.assumedTag')} ·{' '}
            <LinkButton onClick={() => editContent({ assumed })}>{t('release.assumedConfirm')}</LinkButton>
          </small>
        )}
      </div>
      <CustomSelect
        className="small"
        ariaLabel={t(`release.field.${name}`)}
        value={content[name] ?? 'unknown'}
        options={options}
        onChange={(answer) => editContent({ [name]: answer, assumed })}
      />
      {children}
    </li>
  );
}

function ReviewLoginFields() {
  const t = useT(releaseMessages);
  const wizard = useListing();
  const { reviewLogin, reviewInstructions } = wizard.draft.content;
  const { username = '', password = '', auto, verifiedAt } = reviewLogin ?? {};
  const making = useAction(wizard.makeReviewLogin);
  const disabled = wizard.isBusy || making.busy;
  const type = (typed: { username: string } | { password: string }) =>
    wizard.editContent({ reviewLogin: { username, password, ...typed, auto: false } });
  return (
    <fieldset className="stack">
      <legend>{fieldLabel(t, 'reviewLogin')}</legend>
      <p className="remark">{t('release.reviewLoginHelp')}</p>
      <div className="release-two even">
        <TextField
          label={t('release.reviewLoginUser')}
          maxLength={100}
          autoComplete="off"
          disabled={disabled}
          value={username}
          onChange={({ target }) => type({ username: target.value })}
        />
        <TextField
          label={t('release.reviewLoginPassword')}
          maxLength={100}
          autoComplete="off"
          spellCheck={false}
          disabled={disabled}
          value={password}
          onChange={({ target }) => type({ password: target.value })}
        />
      </div>
      <div className="acts">
        <Button size="small" busy={making.busy} disabled={disabled} onClick={making.run}>
          {t(
            making.busy
              ? 'release.reviewLoginGenerating'
              : username
                ? 'release.reviewLoginRegen'
                : 'release.reviewLoginGen',
          )}
        </Button>
        {auto && verifiedAt && (
          <small>{t('release.reviewLoginAuto', { time: dateTimeLabel(verifiedAt) })}</small>
        )}
      </div>
      <TextArea
        label={t('release.field.reviewInstructions')}
        rows={2}
        value={reviewInstructions}
        onChange={({ target }) => wizard.editContent({ reviewInstructions: target.value })}
      />
    </fieldset>
  );
}
