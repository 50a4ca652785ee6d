import { useEffect } from 'react';
import { useLatest } from '../../../ui/hooks/use-latest.ts';
import { type PageMessage, readPageMessage } from './page-messages.ts';
import { previewFrame, previewOrigin } from './preview-frame.ts';

/** Hears the preview's own frame while it shows the preview's own address; not the frames or windows it opens. */
export function usePageMessages(hear: (message: PageMessage) => void): void {
  const latest = useLatest(hear);
  useEffect(() => {
    const listen = ({ origin, source, data }: MessageEvent) => {
      if (!source || origin !== previewOrigin() || source !== previewFrame()?.contentWindow) return;
      const message = readPageMessage(data);
      if (message) latest.current(message);
    };
    window.addEventListener('message', listen);
    return () => window.removeEventListener('message', listen);
  }, [latest]);
}
