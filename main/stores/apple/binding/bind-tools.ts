import { tool } from 'ai';
import { z } from 'zod';
import type { AgentTools } from '../../../agent/tools/options.ts';
import type { AppleBindFlow, BindResult } from './bind-flow.ts';

/** `notify` has the window show the binding. */
export const appleBindTools = (flow: AppleBindFlow, notify: () => void): AgentTools => ({
  bind_apple_account: tool({
    description:
      '一键绑定用户自己的苹果开发者账号(App Store Connect):澄舟弹出苹果窗口让用户登录一次,然后自动生成 API 密钥、读团队信息、生成发布证书。用户说「帮我绑定苹果账号 / 用我自己的苹果开发者账号 / 绑定 App Store 账号」时调用。要等用户在窗口里登录和补电话,可能要几分钟;返回绑定结果。',
    inputSchema: z.object({}),
    async execute(_input, { abortSignal }) {
      abortSignal?.throwIfAborted();
      const cancel = () => flow.cancel();
      abortSignal?.addEventListener('abort', cancel);
      notify();
      const result = await flow.start();
      abortSignal?.removeEventListener('abort', cancel);
      if (!result.ok) throw new Error(failureText(result));
      return `苹果开发者账号已绑定(团队:${result.team}),发布证书也已生成。以后 iPhone 打包、TestFlight、正式上架 App Store 都用用户自己的这个账号。告诉用户已经绑好了。`;
    },
  }),
});

const failureText = ({ canceled, message }: Exclude<BindResult, { ok: true }>) =>
  canceled
    ? '用户取消了绑定(关掉了苹果窗口或点了取消)。不要再自动重试,告诉用户想绑的时候再说一声,或在「发布 App」→ iPhone 页点「一键绑定」。'
    : `绑定没有完成:${message}。如实转告用户;上架面板 iPhone 页有「重试」和「改用手动绑定」两个办法。`;
