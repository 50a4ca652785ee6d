/** What is known of one tool of the agent. Whoever treats tools differently asks here. */
interface AgentTool {
  /** The text that people read while it works. */
  label: `tool.${string}`;
  /** What writes to the product or runs it waits for the agreed brief; what was written is checked. */
  product: 'written' | 'run' | 'spared';
  /** May also be used when the person only asks something. */
  answers?: true;
  /** Writes only the agent's own notes. */
  notes?: true;
  /** The field of its input that names the files it touches. Without one it may touch any, and runs alone. */
  touches?: 'nothing' | 'path' | 'paths' | 'files';
  /** Ends the turn, for it is the person's now: each time, or with an input of this status. */
  handsOver?: 'always' | 'draft';
}

export const agentTools = {
  list_files: { label: 'tool.listFiles', product: 'spared', answers: true, touches: 'nothing' },
  read_file: { label: 'tool.readFile', product: 'spared', answers: true, touches: 'path' },
  read_files: { label: 'tool.readFile', product: 'spared', answers: true, touches: 'paths' },
  search_files: { label: 'tool.searchFiles', product: 'spared', answers: true, touches: 'nothing' },
  write_file: { label: 'tool.writeFile', product: 'written', touches: 'path' },
  write_files: { label: 'tool.writeFile', product: 'written', touches: 'files' },
  edit_file: { label: 'tool.editFile', product: 'written', touches: 'path' },
  run_command: { label: 'tool.runCommand', product: 'run' },
  update_tasks: { label: 'tool.updateTasks', product: 'spared', notes: true },

  start_preview: { label: 'tool.startPreview', product: 'run', answers: true },
  restart_preview: { label: 'tool.restartPreview', product: 'run' },
  inspect_preview: { label: 'tool.inspectPreview', product: 'spared', answers: true },
  read_preview_logs: { label: 'tool.readPreviewLogs', product: 'spared', answers: true, touches: 'nothing' },

  ask_user: { label: 'tool.askUser', product: 'spared', answers: true, handsOver: 'always' },
  request_action: { label: 'tool.requestAction', product: 'spared', handsOver: 'always' },
  save_brief: { label: 'tool.saveBrief', product: 'spared', notes: true, handsOver: 'draft' },
  show_image: { label: 'tool.showImage', product: 'spared', answers: true, touches: 'path' },
  remember: { label: 'tool.remember', product: 'spared', answers: true },
  forget_memory: { label: 'tool.forgetMemory', product: 'spared', answers: true },
  web_search: { label: 'tool.webSearch', product: 'spared', answers: true, touches: 'nothing' },
  fetch_url: { label: 'tool.fetchUrl', product: 'spared', answers: true, touches: 'nothing' },

  set_product_name: { label: 'tool.setProductName', product: 'spared' },
  set_product_languages: { label: 'tool.setProductLanguages', product: 'spared' },
  enable_database: { label: 'tool.enableDatabase', product: 'spared' },
  release_status: { label: 'tool.releaseStatus', product: 'spared', answers: true, touches: 'nothing' },
  billing_setup: { label: 'tool.billingSetup', product: 'spared' },
  update_store_listing: { label: 'tool.updateListing', product: 'spared' },
  bind_apple_account: { label: 'tool.bindApple', product: 'spared' },

  read_document: { label: 'tool.readDocument', product: 'spared', answers: true },
  save_to_desktop: { label: 'tool.saveToDesktop', product: 'spared' },
  pdf_create: { label: 'tool.pdfCreate', product: 'spared' },
  word_create: { label: 'tool.wordCreate', product: 'spared' },
  excel_create: { label: 'tool.excelCreate', product: 'spared' },
  ppt_create: { label: 'tool.pptCreate', product: 'spared' },
  word_edit: { label: 'tool.wordEdit', product: 'spared' },
  excel_edit: { label: 'tool.excelEdit', product: 'spared' },
} as const satisfies Record<string, AgentTool>;

export type AgentToolName = keyof typeof agentTools;

/** Models make up names, and old chats hold some of tools that are gone. */
export const isAgentTool = (name: string): name is AgentToolName => Object.hasOwn(agentTools, name);

export const agentTool = (name: string): AgentTool | undefined =>
  isAgentTool(name) ? agentTools[name] : undefined;
