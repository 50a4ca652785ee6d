/** The cloud that the settings name, without a last slash. */
export const namedCloudUrl = (env: NodeJS.ProcessEnv = process.env): string | undefined =>
  env.VELMORA_CLOUD_URL?.replace(/\/$/, '') || undefined;
