import { startBrowser } from '../../browser/start.ts';
import { runScript } from '../pages/page-actions.ts';

/** A page that speaks to us by the browser's protocol alone: text there, text back. */
export async function openRawPage(profileFolder: string) {
  const browser = await startBrowser({ profileFolder, windowless: true });
  const { targetId } = await browser.root.send('Target.createTarget', { url: 'about:blank' });
  const { sessionId } = await browser.root.send('Target.attachToTarget', { targetId, flatten: true });
  const session = browser.session(sessionId);
  await session.send('Runtime.enable');
  await session.send('Runtime.addBinding', { name: 'toMain' });
  const run = <T>(script: string) => runScript<T>(session, script);
  // A call tells by its first character what it wants: e(cho), t(ake) or g(ive).
  const given = new Map<string, string>();
  session.on('Runtime.bindingCalled', ({ payload, executionContextId }) => {
    const answer = payload[0] === 'e' ? payload.slice(1) : payload[0] === 'g' ? given.get(payload) : '';
    const call = { functionDeclaration: '(text) => answer(text)', arguments: [{ value: answer }] };
    session.send('Runtime.callFunctionOn', { ...call, executionContextId }).catch(() => {});
  });
  await run(`let answer;
    const ask = (text) => new Promise((resolve) => { answer = resolve; toMain(text); });
    const echo = (value) => ask('e' + value);
    const take = (bytes) => ask('t' + bytes.toBase64());
    const give = async (size) => Uint8Array.fromBase64(await ask('g' + size)).length;`);
  return {
    pid: browser.pid,
    run,
    /** Opens one more page and closes it. */
    async openAnother() {
      const { targetId } = await browser.root.send('Target.createTarget', { url: 'about:blank' });
      const { sessionId } = await browser.root.send('Target.attachToTarget', { targetId, flatten: true });
      await runScript(browser.session(sessionId), `document.write('<!doctype html><h1>Hello</h1>')`);
      await browser.root.send('Target.closeTarget', { targetId });
    },
    /** What `give` answers for this size. */
    prepare: (size: number) => given.set(`g${size}`, Buffer.alloc(size, 7).toString('base64')),
    close: () => browser.close(),
  };
}
