/** The one that Tova writes, wherever a product reads its variables. It never leaves this computer. */
export const ownVariableFile = '.env.local';

/** `.env` and its kin, examples among them. */
export const isEnvFile = (path: string): boolean => /(^|\/)\.env(\.[^/]*)?$/i.test(path);

/** What keeps them out of git, in the words of a `.gitignore`. */
export const envFilesIgnored: readonly string[] = ['.env', '.env.*', '!.env.example'];

/** A file of variables that is no mere example, also one of another tool. A static site would hand it to every visitor. */
export const holdsVariables = (path: string): boolean =>
  isEnvFile(path)
    ? !/\.(example|sample|template|dist)$/i.test(path)
    : /(^|\/)([^/]+\.env|\.envrc|\.dev\.vars)$/i.test(path);
