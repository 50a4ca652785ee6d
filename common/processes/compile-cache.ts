import { getCompileCacheDir } from 'node:module';
import { dirname } from 'node:path';

/** For a process that runs our own sources: it then needn't strip and compile what an earlier one has. */
export function withCompileCache(env: NodeJS.ProcessEnv = process.env): NodeJS.ProcessEnv {
  const compiled = getCompileCacheDir();
  return compiled ? { ...env, NODE_COMPILE_CACHE: dirname(compiled) } : env;
}
