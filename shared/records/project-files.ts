/** Files and documents of a project as the window shows them. */

export type FileBytes = Uint8Array<ArrayBuffer>;

export interface ProjectFileInfo {
  path: string;
  size: number;
  /** The path under which a website publishes the file. */
  online: string | null;
}

export type FilePreview =
  | { kind: 'binary'; mime: string; data: FileBytes }
  /** A whole page that shows the document. */
  | { kind: 'html'; html: string }
  /** The file is a page itself: show it through the `tova-file` scheme. */
  | { kind: 'page' }
  | { kind: 'none'; reason: 'size' | 'type' };

export type DocFormat = 'original' | 'md' | 'html' | 'pdf' | 'docx';

export interface SitePages {
  /** The site's routes. */
  pages: string[];
  docs: SiteDoc[];
}

export interface SiteDoc {
  path: string;
  title: string;
  /** The path under which the site publishes it. */
  online: string | null;
}

/** What the picture of an app's launch is drawn from. */
export interface LaunchFiles {
  /** The app's `app.json` as it stands, whatever it holds. */
  appJson: unknown;
  /** By the requested path; files that are no images are left out. */
  images: Record<string, LaunchImage>;
}

export interface LaunchImage {
  mime: string;
  data: FileBytes;
  /** Still one of the templates' own icons. */
  isDefault: boolean;
}

/** An app's new icon, as PNG images. */
export interface IconImages {
  icon: FileBytes;
  /** The front layer of Android's adaptive icon. */
  foreground: FileBytes;
  /** As `#rrggbb`. */
  backgroundColor: string;
}
