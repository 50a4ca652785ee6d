export const publishWorkflowPath = '.github/workflows/tova-publish.yml';
export const publishScriptPath = '/ci/publish.mjs';

export interface WorkflowFacts {
  appId: string;
  cloudUrl: string;
  branch: string;
  /** An app keeps what is published in its `server` folder. */
  app: boolean;
  /** The SHA-256 of the cloud's script: no other is run. */
  digest: string;
}

export const publishWorkflowTemplate = ({ appId, cloudUrl, branch, app, digest }: WorkflowFacts): string =>
  `# 澄舟的「推送即发布」:推送到 ${JSON.stringify(branch)} 后先做类型检查,通过后发布到澄舟托管的地址。
# 这个文件由澄舟生成,在「代码仓库」页关掉推送即发布时会被删除。身份由 GitHub OIDC 证明,不用配置任何密钥。
name: Tova publish

on:
  push:
    branches: [${JSON.stringify(branch)}]
  workflow_dispatch:

permissions:
  contents: read
  id-token: write

concurrency:
  group: tova-publish
  cancel-in-progress: false

jobs:
  publish:
    runs-on: ubuntu-latest
    timeout-minutes: 25
    steps:
      - uses: actions/checkout@v4
      - uses: actions/setup-node@v4
        with:
          node-version: 24
      - name: Install pnpm
        run: npm install --global pnpm@12.10.1
      - name: Type check (publish only if it passes)
        working-directory: ${app ? 'server' : '.'}
        run: |
          if [ ! -f package.json ]; then exit 0; fi
          if [ -f pnpm-lock.yaml ]; then pnpm install --frozen-lockfile; else pnpm install; fi
          if [ ! -f tsconfig.json ]; then exit 0; fi
          for check in vue-tsc tsc; do
            if [ -x "node_modules/.bin/$check" ]; then pnpm exec "$check" --noEmit; exit 0; fi
          done
      - name: Publish to Tova
        env:
          TOVA_APP_ID: ${JSON.stringify(appId)}
          TOVA_CLOUD: ${JSON.stringify(cloudUrl)}
        run: |
          set -e
          curl -fsSL "$TOVA_CLOUD${publishScriptPath}" -o "$RUNNER_TEMP/tova-publish.mjs"
          echo "${digest}  $RUNNER_TEMP/tova-publish.mjs" | sha256sum -c -
          node "$RUNNER_TEMP/tova-publish.mjs"
`;
