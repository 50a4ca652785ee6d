import { activity, type RemoteActivity } from '../../../shared/bridge/areas/activity.ts';
import { appStore } from '../../../shared/bridge/areas/release/app-store.ts';
import type { AnswerOf } from '../../../shared/bridge/contract.ts';
import { at, type CloudRequest, post, remove } from '../../cloud/endpoints/request.ts';
import type { RegisterHandler } from '../../operations/registry.ts';

export interface TesterOperations {
  handle: RegisterHandler;
  request: CloudRequest;
  /** Refuses what can't be published, and makes the cloud app when there is none. */
  appIdOf(projectId: string): Promise<string>;
}

type Testers = AnswerOf<typeof appStore.tfTesters>;

/** What older clouds answer in place of a timeline. */
interface ActivityRow {
  id: string;
  created_at: string;
  title: string;
  summary: string;
  ok: boolean;
  error?: string;
}

const asActivity = ({ id, created_at, title, summary, ok, error }: ActivityRow): RemoteActivity => ({
  id,
  at: created_at,
  source: 'drennel',
  title,
  detail: summary,
  state: ok === true ? 'ok' : 'failed',
  error,
});

export function registerTestflightTesters({ handle, request, appIdOf }: TesterOperations): void {
  const testers = async (projectId: string) => at`/api/apps/${await appIdOf(projectId)}/testflight-testers`;

  handle(appStore.tfTesters, async (_page, projectId) =>
    request<Testers>(await testers(projectId), {}, { testers: [{ email: '' }] }),
  );
  handle(appStore.tfTestersAdd, async (_page, { projectId, emails }) =>
    request<AnswerOf<typeof appStore.tfTestersAdd>>(await testers(projectId), post({ emails })),
  );
  handle(appStore.tfTestersNotify, async (_page, projectId) => {
    const { mailed } = await request<{ mailed: number }>(await testers(projectId), post({ notify: true }));
    return mailed;
  });
  handle(appStore.tfTestersRemove, async (_page, { projectId, email }) => {
    const path = (await testers(projectId)) + at`?email=${email}`;
    return (await request<Testers>(path, remove())).testers;
  });
  handle(activity.remoteActivity, async (_page, projectId) => {
    const path = at`/api/apps/${await appIdOf(projectId)}/activity`;
    const answer = await request<{ timeline?: RemoteActivity[]; activity?: ActivityRow[] }>(path);
    return answer.timeline ?? (answer.activity ?? []).map(asActivity);
  });
}
