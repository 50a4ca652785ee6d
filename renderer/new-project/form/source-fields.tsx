import { workspaceMessages } from '../../messages/workspace/workspace-messages.ts';
import { RepoAccessFields } from '../../repositories/repo-access-fields.tsx';
import { Segments } from '../../ui/controls/choices.tsx';
import { TextField } from '../../ui/controls/field.tsx';
import { focusUnlessChoosing } from '../../ui/controls/input/focus-unless-choosing.ts';
import { useT } from '../../ui/language/locale.ts';
import { DescribedChoices } from './described-choices.tsx';
import { FolderBlock } from './folder-block.tsx';
import type { FormProps } from './project-form.ts';
import { StrategyPicker, sampleSiteUrl } from './strategy-picker.tsx';

const sources = [
  { value: 'blank', key: 'newProject.fromScratch' },
  { value: 'code', key: 'newProject.haveCode' },
  { value: 'site', key: 'newProject.fromSite' },
] as const;

/** What the product begins from, and the fields that this needs. */
export function SourceFields(props: FormProps) {
  const t = useT(workspaceMessages);
  const { form, change } = props;
  const isApp = form.mode === 'app';
  const offered = sources.filter(({ value }) => isApp || value !== 'site');
  return (
    <>
      <div className="form-row">
        <span>{t('newProject.source')}</span>
        <Segments
          label={t('newProject.source')}
          choices={offered.map(({ value, key }) => ({ value, label: t(key) }))}
          value={form.source}
          onChange={(source) => change({ source })}
        />
      </div>
      {form.source === 'blank' && isApp && <small>{t('newProject.fromWebMoved')}</small>}
      {form.source === 'code' && (isApp ? <AppCodeFields {...props} /> : <WebCodeFields {...props} />)}
      {form.source === 'site' && <SiteFields {...props} />}
    </>
  );
}

function WebCodeFields(props: FormProps) {
  const t = useT(workspaceMessages);
  const { form, change } = props;
  const words = {
    url: t('newProject.gitPlaceholder'),
    branch: t('newProject.adoptBranch'),
    token: t('newProject.adoptToken'),
    tokenHint: t('newProject.adoptTokenHint'),
    tokenNeeds: t('newProject.adoptTokenNeeds'),
    tokenLink: t('newProject.adoptTokenHelp'),
  };
  return (
    <>
      <DescribedChoices
        choices={[
          { value: 'adopt', title: t('newProject.codeAdopt'), more: t('newProject.codeAdoptDesc') },
          { value: 'migrate', title: t('newProject.codeMigrate'), more: t('newProject.codeMigrateDesc') },
        ]}
        value={form.codeRoute}
        onChange={(codeRoute) => change({ codeRoute })}
      />
      {form.codeRoute === 'migrate' ? (
        <MigrateFields {...props} />
      ) : (
        <>
          <small>{t('newProject.adoptIntro')}</small>
          <RepoAccessFields
            ref={focusUnlessChoosing}
            access={form.adoptFrom}
            onChange={(adoptFrom) => change({ adoptFrom })}
            words={words}
          />
        </>
      )}
    </>
  );
}

function MigrateFields(props: FormProps) {
  const t = useT(workspaceMessages);
  const { form, change } = props;
  return (
    <>
      <div className="form-row">
        <span>{t('newProject.migrateFrom')}</span>
        <Segments
          label={t('newProject.migrateFrom')}
          choices={[
            { value: 'folder', label: t('newProject.migrateFolder') },
            { value: 'git', label: t('newProject.migrateGit') },
          ]}
          value={form.migrateFrom}
          onChange={(migrateFrom) => change({ migrateFrom })}
        />
      </div>
      {form.migrateFrom === 'folder' ? (
        <FolderBlock {...props} />
      ) : (
        <>
          <ol className="numbered small muted">
            <li>{t('newProject.gitStep1')}</li>
            <li>{t('newProject.gitStep2')}</li>
          </ol>
          <GitField {...props} placeholder={t('newProject.gitPlaceholder')} />
        </>
      )}
    </>
  );
}

function AppCodeFields(props: FormProps) {
  const t = useT(workspaceMessages);
  return (
    <>
      <FolderBlock {...props} />
      <small>{t('newProject.appImportNote')}</small>
      <GitField {...props} placeholder={t('newProject.gitPlaceholderOptional')} />
    </>
  );
}

function GitField({ form, change, placeholder }: FormProps & { placeholder: string }) {
  return (
    <TextField
      placeholder={placeholder}
      aria-label={placeholder}
      spellCheck={false}
      value={form.gitUrl}
      onChange={({ target }) => change({ gitUrl: target.value })}
    />
  );
}

function SiteFields({ form, change }: FormProps) {
  const t = useT(workspaceMessages);
  return (
    <>
      <small>{t('newProject.siteNote')}</small>
      <TextField
        placeholder={sampleSiteUrl}
        aria-label={t('makeApp.siteUrlLabel')}
        spellCheck={false}
        value={form.siteUrl}
        onChange={({ target }) => change({ siteUrl: target.value })}
      />
      <StrategyPicker strategy={form.strategy} setStrategy={(strategy) => change({ strategy })} />
    </>
  );
}
