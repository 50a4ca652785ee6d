export interface CommitSummary {
  sha: string;
  /** The first line. */
  message: string;
  author: string;
  at: string;
}
