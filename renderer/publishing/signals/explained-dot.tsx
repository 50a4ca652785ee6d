import type { MessageKey } from '../../../shared/messages/translate.ts';
import { useT } from '../../common/language/locale.ts';
import { releaseMessages } from '../../messages/release/release-messages.ts';

export function ExplainedDot({ why }: { why: MessageKey<typeof releaseMessages> }) {
  const text = useT(releaseMessages)(why);
  return <span className="attn-dot" role="status" title={text} aria-label={text} />;
}
