import './files.css';
import { fileName } from './file-names.ts';

/** A small sheet of paper that says what kind of file this is. */
export function ExtensionLabel({ path }: { path: string }) {
  const extension = fileName(path).split('.').at(-1) ?? '';
  return <span className="file-ext">{extension.slice(0, 4).toUpperCase()}</span>;
}
