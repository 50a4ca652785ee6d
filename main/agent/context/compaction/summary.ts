import type { ModelMessage, ToolCallPart } from 'ai';
import { agentTool } from '../../../../shared/agent-tools.ts';
import { touchedFiles } from '../../tools/touched-files.ts';
import { capDecisions } from '../decisions.ts';
import { toolCallsOf } from './history.ts';

export interface Summary {
  summary: string;
  decisions: string;
}

const decisionsHeading = '## 用户要求与决定';
const summaryHeading = '## 摘要';

/** An answer without its two headings is all summary. Decisions stand until new ones are named. */
export function parseCompactionSummary(answer: string, existing = ''): Summary {
  const text = answer.trim();
  if (!text.includes(decisionsHeading) || !text.includes(summaryHeading)) {
    return { summary: text, decisions: capDecisions(existing) };
  }
  const decisions = section(text, decisionsHeading, summaryHeading);
  return {
    summary: section(text, summaryHeading, decisionsHeading),
    decisions: capDecisions(/^(?:(?:- )?无)?$/.test(decisions) ? existing : decisions),
  };
}

function section(text: string, heading: string, other: string): string {
  const start = text.indexOf(heading);
  const end = text.indexOf(other);
  return text.slice(start + heading.length, end > start ? end : undefined).trim();
}

/** The latest first. */
export function recentEditedFiles(messages: ModelMessage[]): string[] {
  const paths = messages.flatMap(toolCallsOf).reverse().flatMap(writtenPaths);
  return [...new Set(paths)].slice(0, 8);
}

const writtenPaths = ({ toolName, input }: ToolCallPart): string[] =>
  agentTool(toolName)?.product === 'written' ? touchedFiles(toolName, input) : [];

/** Those that the summary doesn't name. */
export function missingFiles(files: string[], { summary, decisions }: Summary): string[] {
  const told = `${summary}\n${decisions}`;
  return files.filter((path) => !told.includes(path.slice(path.lastIndexOf('/') + 1)));
}
