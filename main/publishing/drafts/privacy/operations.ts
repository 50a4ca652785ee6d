import { publish } from '../../../../shared/bridge/areas/release/publish.ts';
import { publishSourceOf } from '../../../../shared/products/products.ts';
import type { ProjectRecord } from '../../../../shared/records/project.ts';
import { PublishError } from '../../errors.ts';
import type { PublishContext } from '../../publish-context.ts';
import { resolvePublishTarget } from '../../publish-target.ts';
import { draftLanguage } from '../draft-language.ts';
import { isPolicyAddress } from './policy-address.ts';
import { privacyContext } from './privacy-context.ts';
import { draftPrivacyPolicy, suggestAppPrivacy } from './privacy-drafts.ts';
import { setPrivacyUrl } from './privacy-url.ts';
import { releaseFeatures } from './release-features.ts';

type Hosting = Pick<PublishContext, 'cloud' | 'listingSaved' | 'ensureCloudApp' | 'userEmail'>;

export function registerPrivacyOperations(
  context: Hosting & Pick<PublishContext, 'handle' | 'projects' | 'draftModel'>,
): void {
  const { handle, projects, draftModel } = context;
  const about = async (project: ProjectRecord, appRoot: string) => ({
    appName: project.name,
    language: draftLanguage(),
    context: await privacyContext(project.dir, appRoot),
  });

  handle(publish.publishPrivacy, async (_page, { projectId, url, text }) => {
    const { project } = await resolvePublishTarget(projects, projectId);
    const given = url?.trim();
    if (given && !isPolicyAddress(given)) throw new PublishError('pubb.privacy.invalid');
    const privacyUrl = given || (await hostPolicy(context, project, text?.trim()));
    await setPrivacyUrl(context, project, privacyUrl);
    return privacyUrl;
  });
  handle(publish.publishPrivacyDraft, async (_page, projectId) => {
    const { project, source } = await resolvePublishTarget(projects, projectId);
    const email = contactAddress(context);
    const app = await about(project, source.appRoot);
    return { text: await draftPrivacyPolicy(await draftModel(project), { ...app, email }), email };
  });
  handle(publish.appPrivacySuggest, async (_page, projectId) => {
    // An imported app has no board, but it is released on the App Store too.
    const project = await projects.require(projectId);
    const app = await about(project, publishSourceOf(project)?.appRoot ?? '.');
    const hints = { ...(await releaseFeatures(project)) };
    return suggestAppPrivacy(await draftModel(project), { ...app, hints });
  });
}

function contactAddress({ userEmail }: Hosting): string {
  const email = userEmail();
  if (!email) throw new PublishError('pubb.privacy.needLogin');
  return email;
}

/** Puts a text online, or without one the policy that the cloud writes from the app's features. */
async function hostPolicy(context: Hosting, project: ProjectRecord, text?: string): Promise<string> {
  const { cloud } = context;
  const language = draftLanguage();
  const appId = async () => (await context.ensureCloudApp(project.id)).detail.app.id;
  if (text) return (await cloud.releasePrivacyText(await appId(), language, text)).privacyUrl;
  const email = contactAddress(context);
  const features = { ...(await releaseFeatures(project)) };
  return (await cloud.releasePrivacyPublish(await appId(), language, email, project.name, features))
    .privacyUrl;
}
