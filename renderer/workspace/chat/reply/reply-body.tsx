import { useMemo } from 'react';
import { techMessages } from '../../../messages/tech/tech-messages.ts';
import { classes } from '../../../ui/controls/classes.ts';
import { Fold } from '../../../ui/controls/fold.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { Markdown } from './markdown.tsx';
import { liveReplyText, storedReplyText } from './reply-text.ts';
import { splitBlocks } from './split-blocks.ts';

export function ReplyBody({ text, collapsed }: { text: string; collapsed: boolean }) {
  const { body, tech } = useMemo(() => storedReplyText(text), [text]);
  return (
    <>
      <div className={classes('md', collapsed && 'md-collapsed')}>
        <Markdown text={body} />
      </div>
      {tech && !collapsed && <TechDetails text={tech} />}
    </>
  );
}

function TechDetails({ text }: { text: string }) {
  const t = useT(techMessages);
  return (
    <Fold className="tech-details" summary={t('tech.summary')}>
      <div className="md">
        <Markdown text={text} />
      </div>
    </Fold>
  );
}

export function StreamedReply({ text }: { text: string }) {
  const blocks = useMemo(() => splitBlocks(liveReplyText(text)), [text]);
  return (
    <div className="md streamed">
      {blocks.map((block, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: blocks are only added at the end
        <Markdown key={place} text={block} />
      ))}
    </div>
  );
}
