import type { ProjectRecord } from '../../../shared/records/project.ts';
import type { AuthSession } from '../../account/session.ts';
import type { CloudClient } from '../../cloud/client.ts';
import {
  defaultModelId,
  describeModelFor,
  escalateModelFor,
  reviewModelFor,
} from '../../models/catalogue.ts';
import { type RenderPrompt, setCloudPromptRoute } from '../../models/markers.ts';
import type { Model } from '../../models/model.ts';
import { cloudRoute, ownToolsAddress, type ProjectTag, type Route } from '../../models/routes.ts';
import { AppError } from '../../operations/errors.ts';
import type { ProjectSettings } from '../../projects/records/settings.ts';
import { serviceHosts } from '../../settings/service-hosts.ts';
import { createWebClient, type WebClient } from '../tools/web/web-client.ts';
import type { SessionModels } from '../turn/session-options.ts';
import type { LocalModelKeys } from './local-model-keys.ts';

export interface ModelAccessParts {
  keys: LocalModelKeys;
  session: Pick<AuthSession, 'state' | 'cloudUrl'>;
  cloud: Pick<CloudClient, 'llmFetch'>;
  settings: Pick<ProjectSettings, 'read'>;
}

/** Chooses between the cloud and a key of the person's own, anew whenever a model is asked for. */
export class ModelAccess {
  readonly renderSystem: RenderPrompt;
  readonly #parts: ModelAccessParts;

  constructor(parts: ModelAccessParts) {
    this.#parts = parts;
    this.renderSystem = setCloudPromptRoute(() => parts.session.state().llmRoute);
  }

  async modelsOf(project: ProjectRecord): Promise<SessionModels> {
    const { modelId, cloudAppId } = await this.#parts.settings.read(project);
    const modelFor = await this.#maker(tagOf(project, cloudAppId));
    const describeId = describeModelFor(modelId);
    const reviewId = reviewModelFor(modelId);
    const escalateId = escalateModelFor(modelId);
    return {
      model: modelFor(modelId),
      modelId,
      describeModel: describeId ? modelFor(describeId) : undefined,
      reviewModel: this.#throughCloud() || reviewId.startsWith('deepseek') ? modelFor(reviewId) : undefined,
      escalateModel: escalateId ? { model: modelFor(escalateId), id: escalateId } : undefined,
      modelFor,
    };
  }

  async draftModel(project: ProjectRecord): Promise<Model> {
    return (await this.modelsOf(project)).model;
  }

  /** For calls that belong to no project. */
  async auxModel(): Promise<Model> {
    return (await this.#maker())(defaultModelId());
  }

  /** One plain call of the project's model. */
  async ask(
    project: ProjectRecord,
    system: string,
    prompt: string,
    abortSignal?: AbortSignal,
  ): Promise<string> {
    const [{ generateText }, model] = await Promise.all([import('ai'), this.draftModel(project)]);
    return (await generateText({ model, instructions: system, prompt, maxOutputTokens: 4000, abortSignal }))
      .text;
  }

  webClient(project: ProjectRecord): WebClient {
    const current = async () => {
      const { cloudAppId } = await this.#parts.settings.read(project);
      const { baseURL, ...route } = this.#route('tools', tagOf(project, cloudAppId));
      return createWebClient({ baseUrl: baseURL, ...route });
    };
    return {
      search: async (...args) => (await current()).search(...args),
      fetch: async (...args) => (await current()).fetch(...args),
    };
  }

  async #maker(tag?: ProjectTag): Promise<(modelId: string) => Model> {
    const route = this.#route('model', tag);
    const { createModel } = await import('../../models/create-model.ts');
    return (modelId) => createModel({ vendor: 'deepseek', modelId, ...route });
  }

  #route(service: 'model' | 'tools', tag?: ProjectTag): Route & { baseURL: string } {
    const { keys, session, cloud } = this.#parts;
    if (this.#throughCloud()) return cloudRoute(service, session.cloudUrl, cloud.llmFetch(), tag);
    if (!keys.deepseekApiKey) throw new AppError('session.needLogin');
    const address = keys.deepseekBaseURL ?? serviceHosts.modelVendor;
    return { apiKey: keys.deepseekApiKey, baseURL: service === 'model' ? address : ownToolsAddress(address) };
  }

  #throughCloud(): boolean {
    return this.#parts.session.state().llmRoute === 'cloud';
  }
}

const tagOf = ({ id, name }: ProjectRecord, cloudAppId?: string): ProjectTag => ({
  cloudAppId,
  projectId: id,
  projectName: name,
});
