import { type FormEvent, useState } from 'react';
import {
  type HostingProvider,
  hostingProviders,
  providerNames,
} from '../../../../shared/records/publishing/push-key.ts';
import { TokenHint } from '../../../account/token-hint.tsx';
import { pushKeyMessages } from '../../../messages/push-key/push-key-messages.ts';
import { Button } from '../../../ui/controls/button.tsx';
import { Chip } from '../../../ui/controls/choices.tsx';
import { TextField } from '../../../ui/controls/field.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { outsideAddresses } from '../../../ui/links/outside-addresses.ts';
import { OutsideLink } from '../../../ui/links/outside-links.tsx';

const tokenPages: Record<HostingProvider, string> = {
  railway: outsideAddresses.railwayTokens,
  vercel: outsideAddresses.vercelTokens,
};

interface BackendTokenFormProps {
  provider?: HostingProvider;
  setProvider(provider: HostingProvider): void;
  onGo(provider: HostingProvider, token: string): void;
}

/** The token lives in this form only, and is gone with it once it has been sent. */
export function BackendTokenForm({ provider, setProvider, onGo }: BackendTokenFormProps) {
  const t = useT(pushKeyMessages);
  const [token, setToken] = useState('');
  const send = (event: FormEvent) => {
    event.preventDefault();
    if (provider) onGo(provider, token.trim());
  };
  return (
    <form className="ipush-token" onSubmit={send}>
      <div>
        <b>{t('bk.connectTitle')}</b>
        <p className="remark">
          <TokenHint hint={t('bk.connectHint')} />
        </p>
      </div>
      <div className="ipush-providers">
        {hostingProviders.map((one) => (
          <Chip key={one} on={one === provider} onClick={() => setProvider(one)}>
            {providerNames[one]}
          </Chip>
        ))}
        {provider && (
          <OutsideLink href={tokenPages[provider]}>
            {t('bk.getToken', { name: providerNames[provider] })} ↗
          </OutsideLink>
        )}
      </div>
      {provider && (
        <div className="ipush-pick">
          <TextField
            type="password"
            autoComplete="off"
            placeholder={t('bk.tokenPh')}
            aria-label={t('bk.tokenPh')}
            value={token}
            onChange={({ target }) => setToken(target.value)}
          />
          <Button type="submit" look="soft" disabled={!token.trim()}>
            {t('bk.connect')}
          </Button>
        </div>
      )}
    </form>
  );
}
