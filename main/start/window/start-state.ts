import type { StartState } from '../../../shared/bridge/start-state.ts';
import type { Services } from '../services.ts';

/** What the window's page begins with. */
export async function readStartState({
  account,
  products,
  agent,
  onboarding,
}: Services): Promise<StartState> {
  const projects = await products.projects.list();
  return {
    auth: account.session.state(),
    onboarding: await (projects.length > 0 ? onboarding.getForOwner() : onboarding.get()),
    projects,
    running: agent.hub.turns.busyProjects(),
  };
}
