import type { Tokens } from '../accounts/accounts.ts';
import type { QueuedTask, TaskOrder } from '../builds/queues.ts';
import type { ModelRule } from '../model/script.ts';
import type { Mail } from '../services/mailbox.ts';
import type { Telemetry } from '../services/telemetry.ts';
import type { CloudSettings } from '../settings.ts';
import type { PlannedAnswer, SeenRequest } from './watch.ts';

export type { ModelAnswer, ModelRule } from '../model/script.ts';

/** Steers a running local cloud from a test, whatever process it runs in. */
export function controlCloud(url: string) {
  async function ask<T>(method: string, path: string, body?: object): Promise<T> {
    const response = await fetch(`${url}${path}`, {
      method,
      headers: body && { 'content-type': 'application/json' },
      body: body && JSON.stringify(body),
    });
    const answer = await response.json();
    if (!response.ok) throw new Error(answer.error.message);
    return answer as T;
  }

  const requests = async (path = '') =>
    (await ask<{ requests: SeenRequest[] }>('GET', `/dev/requests?path=${encodeURIComponent(path)}`))
      .requests;
  const mails = async (to = '') =>
    (await ask<{ mails: Mail[] }>('GET', `/dev/mail?to=${encodeURIComponent(to)}`)).mails;

  return {
    /** The next answer, error or delay for a path. */
    answer: (plan: PlannedAnswer) => ask('POST', '/dev/answers', plan),
    /** What the scripted model says; earlier rules win. */
    model: (...rules: ModelRule[]) => ask('POST', '/dev/model', { rules }),
    /** Lets an answer go on that waits under this name; waits for it up to a minute. */
    release: (name: string) => ask('POST', '/dev/release', { name }),
    /** Those of one path, or all. */
    requests,
    /** Lets tokens, codes and nonces grow old, and builds and submissions move on. */
    forward: (forwardMs: number) => ask('POST', '/dev/clock', { forwardMs }),
    settings: (settings: Partial<CloudSettings>) => ask<CloudSettings>('PATCH', '/dev/settings', settings),
    /** Those to one address, or all; the newest first. */
    mails,
    telemetry: () => ask<Telemetry>('GET', '/dev/telemetry'),
    /** Work for the computer that holds the app's code. */
    queueTask: (order: TaskOrder) => ask<QueuedTask>('POST', '/dev/tasks', order),
    /** The oldest first, each with its report once that has come. */
    tasks: async () => (await ask<{ tasks: QueuedTask[] }>('GET', '/dev/tasks')).tasks,
    /** Every token is refused from now on. */
    endSessions: () => ask('POST', '/dev/end-sessions'),
    /** Forgets plans, rules and requests, lets all held answers go and sets the clock right. */
    reset: () => ask('POST', '/dev/reset'),
    /** Signs an account in by an e-mail code, as the application would. */
    async signIn(email = 'nina@example.com'): Promise<Tokens> {
      await ask('POST', '/api/auth/otp/send', { email });
      const [mail] = await mails(email);
      return ask<Tokens>('POST', '/api/auth/otp/verify', { email, token: mail?.code });
    },
  };
}
