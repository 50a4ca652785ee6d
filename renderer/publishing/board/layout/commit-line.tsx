import type { CommitSummary } from '../../../../shared/records/commit-summary.ts';
import { dateTimeInText } from '../../../ui/labels/dates.ts';

export const CommitLine = ({ label, c }: { label: string; c: CommitSummary }) => (
  <p className="remark" title={`${c.message}\n${c.sha.slice(0, 7)} · ${c.author}`}>
    {label} {dateTimeInText(c.at)}
  </p>
);
