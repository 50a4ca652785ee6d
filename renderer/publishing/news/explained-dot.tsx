import type { MessageKey } from '../../../shared/messages/translate.ts';
import { releaseMessages } from '../../messages/release/release-messages.ts';
import { useT } from '../../ui/language/locale.ts';

export function ExplainedDot({ why }: { why: MessageKey<typeof releaseMessages> }) {
  const text = useT(releaseMessages)(why);
  return <span className="attn-dot" role="status" title={text} aria-label={text} />;
}
