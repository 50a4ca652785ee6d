import type {
  CloudAppDetail,
  CloudDatabase,
  LocalAppFacts,
} from '../../../shared/records/publishing/cloud-app.ts';
import { releaseMessages } from '../../messages/release/release-messages.ts';
import type { Runner } from '../../release/cloud-app/use-cloud-app.ts';
import { velmora } from '../../ui/bridge.ts';
import { Button, LinkButton } from '../../ui/controls/button.tsx';
import { SpinnerLine } from '../../ui/controls/tide.tsx';
import { renderInlineMarkup } from '../../ui/labels/inline-markup.tsx';
import { sentences } from '../../ui/labels/sentences.ts';
import { useT } from '../../ui/language/locale.ts';
import { Pill } from '../../ui/lists/marks.tsx';
import { Failure } from '../../ui/notices/failure.tsx';

const dbStatusKeys = {
  creating: 'db.statusCreating',
  active: 'db.statusActive',
  archiving: 'db.statusArchiving',
  archived: 'db.statusArchived',
  restoring: 'db.statusRestoring',
  failed: 'db.statusFailed',
} as const;

const tones: Partial<Record<CloudDatabase['status'], 'success' | 'attention' | 'danger'>> = {
  active: 'success',
  archived: 'attention',
  failed: 'danger',
};

interface Acting extends Runner {
  projectId: string;
}

/** How the product's database stands, and the few things that are done to it by hand. */
export function CloudDbSection({ detail, ...acting }: Acting & { detail: CloudAppDetail | null }) {
  return (
    <>
      {detail?.database ? (
        <Database database={detail.database} local={detail.local} {...acting} />
      ) : (
        <NoDatabase {...acting} />
      )}
      <Failure error={acting.error} />
    </>
  );
}

function NoDatabase({ projectId, busy, running, run }: Acting) {
  const t = useT(releaseMessages);
  return (
    <>
      <p>
        <Pill>{t('db.notCreated')}</Pill>
      </p>
      <p className="muted">{t('db.autoHint')}</p>
      <p className="muted">
        {t('db.intro')}{' '}
        <LinkButton disabled={busy} onClick={() => run(() => velmora.cloudDbCreate(projectId))}>
          {t(running ? 'db.creating' : 'db.manual')}
        </LinkButton>
      </p>
    </>
  );
}

function Database({
  database,
  local,
  ...acting
}: Acting & { database: CloudDatabase; local?: LocalAppFacts }) {
  const t = useT(releaseMessages);
  const { status, region } = database;
  const { projectId, busy, running, run } = acting;
  return (
    <>
      <p>
        <Pill tone={tones[status]}>{status in dbStatusKeys ? t(dbStatusKeys[status]) : status}</Pill>
      </p>
      {status === 'archived' && (
        <div className="spread">
          <p>{renderInlineMarkup(t('db.archivedHint'))}</p>
          <Button
            size="small"
            look="primary"
            busy={running}
            disabled={busy}
            onClick={() => run(() => velmora.cloudDbRestore(projectId))}
          >
            {t(running ? 'db.restoring' : 'db.restore')}
          </Button>
        </div>
      )}
      {(status === 'archiving' || status === 'restoring') && (
        <SpinnerLine>{sentences(t(`db.${status}Now`), t('db.reopenLater'))}</SpinnerLine>
      )}
      <p className="muted">
        {renderInlineMarkup(t('db.connHint'))} {t('db.usageHint')}
      </p>
      <small className="faint">{t('db.region', { region: region || '-' })}</small>
      {status === 'active' && <LocalConnection local={local} {...acting} />}
    </>
  );
}

function LocalConnection({ local, projectId, busy, running, run }: Acting & { local?: LocalAppFacts }) {
  const t = useT(releaseMessages);
  const connected = local?.database;
  const lastLine = local?.schemaError?.trim().split('\n').at(-1) ?? '';
  return (
    <>
      <p className="muted">
        {t(connected ? 'db.localConnected' : 'db.localNoConn')}{' '}
        {local?.schemaSynced && `${t('db.schemaSynced')} `}
        <LinkButton disabled={busy} onClick={() => run(() => velmora.cloudDbSync(projectId))}>
          {t(running ? 'db.writing' : connected ? 'db.resync' : 'db.writeLocal')}
        </LinkButton>
      </p>
      {local?.schemaSynced === false && <Failure error={t('db.schemaFailed', { error: lastLine })} />}
    </>
  );
}
