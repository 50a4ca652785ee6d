import { chat, type ProductChatResult } from '../../../shared/bridge/areas/chat.ts';
import {
  appOf,
  endpointMode,
  findProduct,
  type ProductGroup,
  websiteOf,
} from '../../../shared/products/products.ts';
import type { ProductScope } from '../../../shared/records/chat-message.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import { isGreeting } from '../../models/product-routing.ts';
import { AppError, invalidRequestError, productBusyError } from '../../operations/errors.ts';
import { copyProjectIntoImport } from '../../projects/import/import-code.ts';
import type { ChatHub } from '../chat/hub.ts';
import type { ModelAccess } from '../chat/model-access.ts';
import { takeOutSecrets } from '../secrets/keep-secrets.ts';
import { SecretMask } from '../secrets/secret-mask.ts';
import type { SendingOperations } from '../sending/operations.ts';
import { sendTurn, type TypedMessage } from '../sending/send-turn.ts';
import type { ProductCoordinator } from './coordinator.ts';
import { buildProductContext } from './product-context.ts';
import { routeMessage } from './route-message.ts';

export interface ProductOperations extends SendingOperations {
  coordinator: ProductCoordinator;
  models: Pick<ModelAccess, 'ask'>;
}

/** One message to a product that may have a website and an app. */
export function registerProductOperations(parts: ProductOperations): void {
  const { handle, hub, projects, busy, coordinator } = parts;

  async function productOf(projectId: string): Promise<ProductGroup> {
    const group = await findProduct(projects, projectId);
    if (!group) throw new AppError('err.productNotFound');
    return group;
  }

  handle(chat.productChatSend, async (_page, { projectId, scope, text, images, isPrepared }) => {
    if (!['both', 'web', 'app'].includes(scope) || typeof text !== 'string') throw invalidRequestError();
    const group = await productOf(projectId);
    busy.refuse(group.id);
    if (group.endpoints.some(({ id }) => hub.turns.isBusy(id))) throw productBusyError();
    return sendToProduct(parts, addressed(group, projectId), {
      from: projectId,
      scope,
      text,
      uploads: images,
      isPrepared,
    });
  });

  handle(chat.productChatAbort, async (_page, projectId) => {
    coordinator.abort((await productOf(projectId)).id, (running) => hub.abort(running));
  });
}

/**
 * Out of the trash or the cloud a product may get a second website or app: what is written at one of them is for that
 * one.
 */
export function addressed(group: ProductGroup, from: string): ProductGroup {
  const own = group.endpoints.filter(({ id }) => id === from);
  const nearest = { endpoints: [...own, ...group.endpoints] };
  return { ...group, endpoints: [websiteOf(nearest), appOf(nearest)].filter((one) => one !== undefined) };
}

interface ProductSending extends Omit<TypedMessage, 'productTurn'> {
  /** The endpoint that it was written at. */
  from: string;
  scope: ProductScope;
}

async function sendToProduct(
  parts: ProductOperations,
  group: ProductGroup,
  message: ProductSending,
): Promise<ProductChatResult> {
  const { hub, coordinator } = parts;
  const [web, app] = [websiteOf(group), appOf(group)];
  let routedBy: ProductChatResult['routedBy'];

  const result = await coordinator.run(group, {
    async scope(stopped) {
      if (message.scope !== 'both' || !web || !app) return message.scope;
      const routed = await askForScope(parts, { web, app }, message, stopped);
      const scope = routed ?? (message.from === app.id ? 'app' : 'web');
      routedBy = routed ? 'model' : 'here';
      hub.emit(group.id, { type: 'product_scope', scope });
      return scope;
    },
    turn: (endpoint, run) =>
      sendTurn(parts, endpoint, {
        ...message,
        async productTurn(log) {
          if (endpoint === app && web) await copyProjectIntoImport(web.dir, app.dir, 'web', log);
          if (endpoint === web && app) await copyProjectIntoImport(app.dir, web.dir, 'app', log);
          const talk = await othersTalk(hub, group, endpoint);
          if (coordinator.isCancelled(group.id)) throw new AppError('err.productStopped');
          return { ...run, instruction: buildProductContext(group, endpoint, run.scope, talk) };
        },
      }),
  });
  return { ...result, routedBy };
}

async function askForScope(
  { hub, models }: ProductOperations,
  { web, app }: Record<'web' | 'app', ProjectRecord>,
  { text, uploads = [] }: ProductSending,
  stopped: AbortSignal,
): Promise<ProductScope | undefined> {
  if (uploads.length === 0 && isGreeting(text)) return undefined;
  const [webContext, appContext] = await Promise.all([recentTalk(hub, web), recentTalk(hub, app)]);
  // Secrets are saved later, for the endpoints that turn out to be meant; no model reads them meanwhile.
  const question = {
    text: new SecretMask(app.dir).hide(takeOutSecrets(text, web.dir).text),
    webName: web.name,
    appName: app.name,
    webContext,
    appContext,
  };
  return routeMessage((...asked) => models.ask(web, ...asked), question, stopped);
}

async function recentTalk(hub: ChatHub, endpoint: ProjectRecord): Promise<string> {
  return (await hub.lastMessages(endpoint, 6)).map(({ role, text }) => `${role}: ${text}`).join('\n');
}

async function othersTalk(
  hub: ChatHub,
  { endpoints }: ProductGroup,
  endpoint: ProjectRecord,
): Promise<string> {
  const others = endpoints.filter((other) => other !== endpoint);
  const blocks = others.map(async (other) => `${endpointMode(other)}:\n${await recentTalk(hub, other)}`);
  return (await Promise.all(blocks)).join('\n');
}
