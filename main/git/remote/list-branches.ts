import { fetchAnswer } from '../../cloud/transfer.ts';
import { gitAuth, type RepoAccess } from './address.ts';
import { unreachedError } from './git-error.ts';

const patienceMs = 20_000;

type Use = 'read' | 'write';

/**
 * The repository's branches with their newest commits, in its order. One request tells whether there is anything to
 * fetch, and whether the token may read or write at all.
 */
export async function listRemoteBranches(access: RepoAccess, use: Use): Promise<Map<string, string>> {
  const branches = new Map<string, string>();
  for (const line of packetLines(await askForRefs(access, use))) {
    const [, sha, name] = /^([0-9a-f]{40}) refs\/heads\/([^\0\n]+)/.exec(line) ?? [];
    if (sha && name) branches.set(name, sha);
  }
  return branches;
}

/** `undefined` while it holds no commits. */
export async function defaultBranchOf(access: RepoAccess): Promise<string | undefined> {
  const lines = [...packetLines(await askForRefs(access, 'read'))];
  return lines.map((line) => /\0.*\bsymref=HEAD:refs\/heads\/(\S+)/.exec(line)?.[1]).find(Boolean);
}

async function askForRefs(access: RepoAccess, use: Use): Promise<Buffer> {
  const service = use === 'read' ? 'git-upload-pack' : 'git-receive-pack';
  const auth = gitAuth(access);
  const basic = auth && Buffer.from(`${auth.username}:${auth.password}`).toString('base64');
  const asking = fetchAnswer(`${access.url}/info/refs?service=${service}`, {
    headers: { 'user-agent': 'git/2.0 (Tova)', ...(basic && { authorization: `Basic ${basic}` }) },
    signal: AbortSignal.timeout(patienceMs),
  });
  const { answer, body } = await asking
    .then(async (answer) => ({ answer, body: Buffer.from(await answer.arrayBuffer()) }))
    .catch((error: unknown) => {
      throw unreachedError(access.url, error);
    });
  if (!answer.ok) throw new Error(`unexpected http status code: ${answer.status}`);
  // A network's sign-in page must not pass for an empty repository.
  if (!answer.headers.get('content-type')?.startsWith(`application/x-${service}-advertisement`))
    throw new Error('no git repository answers at this address');
  return body;
}

/** Each line begins with its own length in four hexadecimal digits. */
function* packetLines(body: Buffer): Generator<string> {
  for (let at = 0; at < body.length; ) {
    const end = at + Math.max(4, Number.parseInt(body.toString('latin1', at, at + 4), 16));
    if (!(end <= body.length)) throw new Error('the list of branches is cut off');
    yield body.toString('utf8', at + 4, end);
    at = end;
  }
}
