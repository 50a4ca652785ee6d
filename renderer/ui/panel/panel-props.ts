import type { ReactNode } from 'react';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import type { BlockableAction } from '../controls/input/blocked-action.ts';

export type SettingsSection = 'langs' | 'env' | 'db' | 'git';

export interface ShareRow {
  title: string;
  value: string;
  button: string;
  onOpen(): void;
}

export interface PanelFootProps {
  onReveal(): void;
  onClearChat: BlockableAction;
  onDelete: BlockableAction;
  deleteLabel?: string;
}

/** What the workspace gives the panel of an endpoint, be it a website's or an app's. */
export interface PanelProps {
  project: ProjectRecord;
  loggedIn: boolean;
  cloudUrl?: string;
  /** The owner's name, on somebody else's project. */
  sharedFrom?: string;
  initialSection?: SettingsSection;
  /** Stands beside the title. */
  navigation: ReactNode;
  share?: ShareRow;
  foot?: PanelFootProps;
  /** Missing while the agent takes no request. */
  onRequestChat?: (text: string) => void;
  /** The project's link may have changed, with `code` also its files. */
  onRepositoryChanged?(code: boolean): void;
  onLogin(): void;
  onClose(): void;
}
