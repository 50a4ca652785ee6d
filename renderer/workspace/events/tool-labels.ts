import { agentTools, isAgentTool } from '../../../shared/agent-tools.ts';
import type { MessageKey, Translate } from '../../../shared/messages/translate.ts';
import type { workspaceMessages } from '../../messages/workspace/workspace-messages.ts';

type WorkspaceKey = MessageKey<typeof workspaceMessages>;

/** Steps that are no tool of the model, and tools that are found in old chats only. */
const otherLabels: Readonly<Record<string, WorkspaceKey>> = {
  typecheck: 'tool.typecheck',
  preview_check: 'tool.previewCheck',
  hygiene_check: 'tool.hygieneCheck',
  unit_tests: 'tool.unitTests',
  code_review: 'tool.codeReview',
  acceptance_check: 'acceptance.title',
  look_image: 'tool.lookImage',
  escalate: 'tool.escalate',
  compacted: 'tool.compacted',
  delete_file: 'tool.deleteFile',
  stop_preview: 'tool.stopPreview',
  screenshot: 'tool.screenshot',
  add_kit: 'tool.addKit',
};

/** What a step is called for people. One without a label goes by its name. */
export function toolLabel(name: string, t: Translate<WorkspaceKey>): string {
  if (isAgentTool(name)) return t(agentTools[name].label);
  const key = Object.hasOwn(otherLabels, name) ? otherLabels[name] : undefined;
  return key ? t(key) : name;
}
