import { ipcChannels } from '../../shared/bridge/channels.ts';

/** Usage events never hold what a person wrote or made: only counts, kinds and choices. */
export type EventProps = Record<string, unknown>;

export interface TrackedEvent {
  name: string;
  props: EventProps;
}

type Fields = Readonly<Record<string, unknown>>;
const fields = (value: unknown): Fields =>
  typeof value === 'object' && value !== null ? (value as Fields) : {};
const lengthOf = (value: unknown): number =>
  typeof value === 'string' || Array.isArray(value) ? value.length : 0;
const textLength = (value: unknown): number =>
  value === undefined || value === null ? 0 : String(value).length;
const joined = (value: unknown): string => (Array.isArray(value) ? value.join(',') : '');

/** The text behind the last dot, as the kind of a file. */
function extensionOf(path: unknown): string {
  if (typeof path !== 'string' || !path.includes('.')) return '';
  return path
    .slice(path.lastIndexOf('.') + 1)
    .toLowerCase()
    .slice(0, 8);
}

const avatarChange = (patch: Fields): string =>
  !('avatar' in patch) || patch.avatar === undefined ? 'keep' : patch.avatar === null ? 'remove' : 'set';

type Mapper = (first: unknown) => TrackedEvent;
const plain =
  (name: string): Mapper =>
  () => ({ name, props: {} });
const telling =
  (name: string, props: (first: Fields) => EventProps): Mapper =>
  (first) => ({ name, props: props(fields(first)) });

const c = ipcChannels;

/** The window operations that count as use, with what is told of them. */
const tracked: Readonly<Record<string, Mapper>> = {
  [c.projectCreate]: telling('project.create', ({ mode, targets, languages }) => ({
    source: 'new',
    mode,
    targets: joined(targets),
    languages: joined(languages),
  })),
  [c.projectImport]: telling('project.create', ({ source, mode }) => ({
    source: `import_${fields(source).type ?? ''}`,
    mode: mode ?? 'web',
  })),
  [c.projectCreateFromWeb]: telling('project.create', ({ strategy }) => ({
    source: 'from_web',
    mode: 'app',
    strategy,
  })),
  [c.projectCreateFromUrl]: telling('project.create', ({ strategy }) => ({
    source: 'from_url',
    mode: 'app',
    strategy,
  })),
  [c.chatSend]: telling('chat.send', ({ text, images }) => ({
    len: textLength(text),
    images: lengthOf(images),
  })),
  [c.productChatSend]: telling('chat.send', ({ text, images, scope }) => ({
    len: textLength(text),
    images: lengthOf(images),
    scope,
    product: true,
  })),
  [c.chatAbort]: plain('chat.abort'),
  [c.productChatAbort]: () => ({ name: 'chat.abort', props: { product: true } }),
  [c.projectRollback]: plain('chat.rollback'),
  [c.chatDeleteExchange]: plain('chat.delete'),
  [c.chatClear]: plain('chat.clear'),
  [c.previewStart]: plain('preview.start'),
  [c.publishStart]: plain('publish.start'),
  [c.buildStart]: telling('build.start', ({ platform, profile }) => ({
    platform: platform ?? 'android',
    profile: profile ?? 'preview',
  })),
  [c.submitStart]: telling('store.submit', ({ track, credential }) => ({
    track,
    credential: credential ?? '',
  })),
  [c.authLogin]: (provider) => ({
    name: 'auth.login',
    props: { provider: typeof provider === 'string' ? provider : 'email' },
  }),
  [c.feedbackSend]: telling('feedback.send', ({ message }) => ({ len: textLength(message) })),
  [c.shareInvite]: plain('share.invite'),
  [c.profileUpdate]: telling('profile.update', (patch) => ({
    nickname: 'nickname' in patch && patch.nickname !== undefined,
    avatar: avatarChange(patch),
  })),
  [c.syncSetEnabled]: (on) => ({ name: 'settings.sync', props: { on: Boolean(on) } }),
  [c.replySave]: plain('reply.save'),
  [c.projectFilePreview]: telling('file.preview', ({ path }) => ({ ext: extensionOf(path) })),
  [c.projectFileAction]: telling('file.action', ({ path, action }) => ({ action, ext: extensionOf(path) })),
};

/** `undefined` for operations that are not counted. */
export const trackedEvent = (channel: string, args: readonly unknown[]): TrackedEvent | undefined =>
  Object.hasOwn(tracked, channel) ? tracked[channel]?.(args[0]) : undefined;
