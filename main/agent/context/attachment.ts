/** A file sent with a message, as it was saved in the project. */
export interface Attachment {
  /** From the project's folder, parts joined by `/`. */
  path: string;
  name?: string;
  /** In bytes. */
  size?: number;
  /** An image when absent. */
  kind?: 'image' | 'file';
  mediaType: string;
  /** Empty for files that are no images. */
  dataUrl: string;
  /** What could be read of a file. */
  text?: string;
  /** Pages, a cut, or why it could not be read. */
  note?: string;
}

export const isImage = (attachment: Attachment): boolean => attachment.kind !== 'file';
