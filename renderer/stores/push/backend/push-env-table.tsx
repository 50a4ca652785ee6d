import { useEffect, useState } from 'react';
import { pushKeyMessages } from '../../../messages/push-key/push-key-messages.ts';
import { velmora } from '../../../ui/bridge.ts';
import { Button, LinkButton } from '../../../ui/controls/button.tsx';
import { useAction } from '../../../ui/hooks/use-action.ts';
import { copiedMs } from '../../../ui/hooks/use-copied.ts';
import { useT } from '../../../ui/language/locale.ts';
import { Failure } from '../../../ui/notices/failure.tsx';
import type { PushPiece } from '../push-state.ts';

const rows = ['p8', 'keyId', 'teamId', 'topic'] as const;

/** Values are copied by the main process, so that the key's text never enters the page. */
export function PushEnvTable({ projectId, state: { envNames, key, bundleId } }: Omit<PushPiece, 'onState'>) {
  const t = useT(pushKeyMessages);
  const [copied, setCopied] = useState<{ cell: string }>();
  useEffect(() => {
    if (!copied) return;
    const timer = setTimeout(() => setCopied(undefined), copiedMs);
    return () => clearTimeout(timer);
  }, [copied]);
  const copy = useAction(async (cell: string, write: () => Promise<unknown>) => {
    if ((await write()) !== false) setCopied({ cell });
  });
  const values = { keyId: key?.keyId, teamId: key?.teamId, topic: bundleId };
  return (
    <div className="ipush-env">
      <b>{t('envTitle')}</b>
      <dl>
        {rows.map((what) => {
          const name = envNames[what];
          return (
            <div key={what}>
              <dt>
                <code>{name}</code>
                <LinkButton onClick={() => copy.run(name, () => navigator.clipboard.writeText(name))}>
                  {t(copied?.cell === name ? 'copied' : 'copy')}
                </LinkButton>
              </dt>
              <dd>{what === 'p8' ? t('p8Value') : <code>{values[what] ?? '-'}</code>}</dd>
              <dd>
                <Button
                  size="small"
                  className="ipush-copy"
                  disabled={what !== 'p8' && !values[what]}
                  onClick={() => copy.run(what, () => velmora.iosPushCopy(projectId, what))}
                >
                  {copied?.cell === what ? `✓ ${t('copied')}` : t('copy')}
                </Button>
              </dd>
            </div>
          );
        })}
      </dl>
      <Failure error={copy.error} />
      <p className="remark">
        {t('envHint')}
        {envNames.p8 !== 'APNS_KEY_P8' && ` ${t('envFound')}`}
      </p>
    </div>
  );
}
