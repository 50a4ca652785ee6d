import './attached.css';
import { formatBytes } from '../../../shared/text/format-bytes.ts';
import { patch } from '../../ui/store.ts';
import { dialogs } from '../state/dialogs.ts';

/** A small picture that opens large. */
export function Thumb({ src, alt, title }: { src: string; alt: string; title?: string }) {
  return (
    <button type="button" className="thumb" title={title} onClick={() => patch(dialogs, { lightbox: src })}>
      <img src={src} alt={alt} decoding="async" draggable={false} />
    </button>
  );
}

export function Shots({ shots, alt }: { shots: readonly string[]; alt: string }) {
  if (shots.length === 0) return null;
  return (
    <div className="shots">
      {shots.map((src, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: pictures are only added at the end, and two may be alike
        <Thumb key={place} src={src} alt={alt} />
      ))}
    </div>
  );
}

const attachmentSizeLabel = (bytes: number) => formatBytes(Math.max(1024, bytes));
const extensionLabel = (name: string) => /\.([^.]+)$/.exec(name)?.[1]?.slice(0, 5).toUpperCase() ?? 'FILE';

export function FileChip({ name, size, path }: { name: string; size: number; path?: string }) {
  return (
    <div className="file-chip" title={path || name}>
      <span className="cut">{name}</span>
      <small>{`${extensionLabel(name)} · ${attachmentSizeLabel(size)}`}</small>
    </div>
  );
}
