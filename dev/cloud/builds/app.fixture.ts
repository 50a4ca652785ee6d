/*
 * Drives a running local cloud over HTTP for the tests: it signs in, creates an app and hands back
 * helpers bound to that app's id. A build takes three calls in a fixed order, because the last one
 * names the upload it reads: ask for an upload place, send a gzipped tar there, then post the
 * order. Refused calls surface as thrown errors that carry status and code, so tests can match on
 * them.
 */
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { create } from 'tar';
import type { CloudBuild } from '../../../shared/records/publishing/cloud-app.ts';
import { controlCloud } from '../control/client.ts';

export const expoFiles = {
  'package.json': '{"dependencies":{"expo":"1"}}',
  'app.json': '{"expo":{"version":"1.2.0","ios":{"bundleIdentifier":"com.example.tide"}}}',
};

/** A new app of the account that `signIn` gives, driven as any client would. */
export async function appInCloud(url: string) {
  const tokens = await controlCloud(url).signIn();
  const headers = { authorization: `Bearer ${tokens.access_token}`, 'content-type': 'application/json' };
  // Without a body, JSON.stringify gives undefined and fetch sends none, which GET requires. The
  // answer is parsed before its status is looked at, so refusals have to be JSON too.
  async function send(method: string, path: string, body?: object) {
    const response = await fetch(`${url}/api/apps${path}`, { method, headers, body: JSON.stringify(body) });
    const answer = await response.json();
    if (response.ok) return answer;
    throw Object.assign(new Error(answer.error.message), { status: response.status, code: answer.code });
  }
  const id: string = (await send('POST', '', { name: 'Tide', mode: 'app' })).app.id;
  const ask = (method: string, path: string, body?: object) => send(method, `/${id}${path}`, body);

  return {
    id,
    tokens,
    ask,
    async build(
      meta: object,
      path = '/builds',
      files: Record<string, string> = expoFiles,
    ): Promise<CloudBuild> {
      const { upload } = await ask('POST', '/uploads');
      await fetch(upload.url, { method: 'PUT', body: await archiveOf(files) });
      // meta is spread last, so a test's profile 'preview' replaces the default 'production'.
      return (await ask('POST', path, { upload_id: upload.id, meta: { profile: 'production', ...meta } }))
        .build;
    },
    async confirmReview() {
      const { draft, revision } = (await ask('GET', '/release-workflow')).workflow;
      draft.content.reviewConfirmed = true;
      await ask('PUT', '/release-workflow', { draft, revision });
    },
  };
}

async function archiveOf(files: Record<string, string>): Promise<Uint8Array<ArrayBuffer>> {
  const cwd = await mkdtemp(join(tmpdir(), 'tova-archive-'));
  try {
    for (const [path, text] of Object.entries(files)) {
      await mkdir(dirname(join(cwd, path)), { recursive: true });
      await writeFile(join(cwd, path), text);
    }
    // The await has to stay inside the try: returning the bare promise would let finally remove
    // the directory while tar is still reading it.
    return new Uint8Array(await new Response(create({ gzip: true, cwd }, Object.keys(files))).arrayBuffer());
  } finally {
    await rm(cwd, { recursive: true });
  }
}
