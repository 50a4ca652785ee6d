export type PromptData = { kind: string } & Record<string, unknown>;
