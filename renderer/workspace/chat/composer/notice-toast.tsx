import { CloseButton } from '../../../ui/controls/close-button.tsx';
import { ErrorText } from '../../../ui/errors/error-text.tsx';
import { Toast } from '../../../ui/notices/notice.tsx';
import { useStore } from '../../../ui/store.ts';
import { chat, showNotice } from '../../state/chat.ts';
import { useProductRun } from '../../state/turns.ts';

/** The workspace's notice while the chat is out of sight, and with it the line that tells it. */
export function NoticeToast() {
  const notice = useStore(chat, (now) => now.notice);
  const isRunning = useProductRun() !== undefined;
  if (!notice || isRunning) return null;
  return (
    <Toast action={<CloseButton onClick={() => showNotice(undefined)} />}>
      <div>
        <ErrorText text={notice} />
      </div>
    </Toast>
  );
}
