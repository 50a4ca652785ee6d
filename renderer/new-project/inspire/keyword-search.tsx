import { useState } from 'react';
import { inspireMessages } from '../../messages/inspire/inspire-messages.ts';
import { Button } from '../../ui/controls/button.tsx';
import { isComposing } from '../../ui/controls/input/is-composing.ts';
import { useT } from '../../ui/language/locale.ts';
import { isIdea } from '../idea/idea.ts';

interface KeywordSearchProps {
  /** The keyword that the search has settled on. */
  seed: string;
  queries: readonly string[];
  busy?: boolean;
  onResearch: (keyword: string) => void;
}

export function KeywordSearch({ seed, queries, busy, onResearch }: KeywordSearchProps) {
  const t = useT(inspireMessages);
  const [text, setText] = useState(seed);
  const keyword = text.trim();
  const isNew = isIdea(keyword) && keyword !== seed;
  const enabled = isNew && !busy;
  return (
    <div className="inspire-keyword">
      <label>
        {t('inspire.keyword')}
        <input
          className="input"
          title={t('inspire.actualQueries', { queries: queries.join(' / ') })}
          value={text}
          onChange={({ target }) => setText(target.value)}
          onKeyDown={({ key, nativeEvent }) => {
            if (key === 'Enter' && !isComposing(nativeEvent) && enabled) onResearch(keyword);
          }}
        />
      </label>
      <Button
        size="small"
        look={isNew ? 'primary' : 'ghost'}
        disabled={!enabled}
        onClick={() => onResearch(keyword)}
      >
        {t(isNew ? 'inspire.retry' : 'inspire.retryHint')}
      </Button>
    </div>
  );
}
