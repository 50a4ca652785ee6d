import type { ProjectRecord } from '../../../shared/records/project.ts';
import { patch } from '../../ui/store.ts';
import { openManage } from '../manage/open-manage.ts';
import { boards } from '../state/boards.ts';
import { hasPublishBoard, openBoardBuild } from './open-board.ts';

/** The agent has begun to connect the Apple account. That may ask something, so its steps come into sight. */
export function showAppleBind(project: ProjectRecord): void {
  const { id } = project;
  if (hasPublishBoard(project))
    patch(boards, { request: { id, n: openBoardBuild(project), account: 'ios' } });
  else openManage({ projectId: id, store: 'ios', accountOpen: true });
}
