import type { MessageKey, Translate } from '../../../shared/messages/translate.ts';
import type { workspaceMessages } from '../../messages/workspace/workspace-messages.ts';

type WorkspaceKey = MessageKey<typeof workspaceMessages>;

/** What each tool and each check is called for people. */
const toolLabelKeys: Readonly<Record<string, WorkspaceKey>> = {
  read_file: 'tool.readFile',
  read_files: 'tool.readFile',
  list_files: 'tool.listFiles',
  write_file: 'tool.writeFile',
  write_files: 'tool.writeFile',
  edit_file: 'tool.editFile',
  delete_file: 'tool.deleteFile',
  run_command: 'tool.runCommand',
  start_preview: 'tool.startPreview',
  stop_preview: 'tool.stopPreview',
  inspect_preview: 'tool.inspectPreview',
  read_preview_logs: 'tool.readPreviewLogs',
  screenshot: 'tool.screenshot',
  search_files: 'tool.searchFiles',
  add_kit: 'tool.addKit',
  web_search: 'tool.webSearch',
  fetch_url: 'tool.fetchUrl',
  ask_user: 'tool.askUser',
  request_action: 'tool.requestAction',
  bind_apple_account: 'tool.bindApple',
  save_brief: 'tool.saveBrief',
  set_product_name: 'tool.setProductName',
  set_product_languages: 'tool.setProductLanguages',
  show_image: 'tool.showImage',
  look_image: 'tool.lookImage',
  enable_database: 'tool.enableDatabase',
  pdf_create: 'tool.pdfCreate',
  word_create: 'tool.wordCreate',
  excel_create: 'tool.excelCreate',
  ppt_create: 'tool.pptCreate',
  word_edit: 'tool.wordEdit',
  excel_edit: 'tool.excelEdit',
  read_document: 'tool.readDocument',
  save_to_desktop: 'tool.saveToDesktop',
  update_tasks: 'tool.updateTasks',
  typecheck: 'tool.typecheck',
  preview_check: 'tool.previewCheck',
  hygiene_check: 'tool.hygieneCheck',
  unit_tests: 'tool.unitTests',
  code_review: 'tool.codeReview',
  escalate: 'tool.escalate',
  compacted: 'tool.compacted',
  acceptance_check: 'acceptance.title',
};

/** A tool without a label goes by its name. */
export function toolLabel(name: string, t: Translate<WorkspaceKey>): string {
  const key = Object.hasOwn(toolLabelKeys, name) ? toolLabelKeys[name] : undefined;
  return key ? t(key) : name;
}
