@node "%~dp0..\as-pnpm.cjs" npx node-gyp %*
