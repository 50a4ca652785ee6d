import type { CommitSummary } from '../../../../shared/records/commit-summary.ts';
import { dateTimeInText } from '../../../ui/labels/dates.ts';

export const CommitLine = ({ label, commit }: { label: string; commit: CommitSummary }) => (
  <p className="remark" title={`${commit.message}\n${commit.sha.slice(0, 7)} · ${commit.author}`}>
    {label} {dateTimeInText(commit.at)}
  </p>
);
