/*
 * Keeps, per person and store, the name found in their uploaded key and the time they asked for
 * the hosted account, and serves both over HTTP. A changing request first names its store, then
 * has its body turned into fields, which are merged into one kept record; the answer is built from
 * that record afterwards. Access has no stored status: it is worked out on reading from the time
 * of asking, the clock and the settings, so no timer has to grant it. Keys are checked on arrival,
 * and of their contents just a name goes into the record.
 */
import { createPrivateKey } from 'node:crypto';
import { asObject, type JsonObject } from '../../../shared/as-object.ts';
import type {
  StoreAccessEntry,
  StoreCredential,
  StoreName,
} from '../../../shared/records/publishing/store-account.ts';
import type { Accounts, User } from '../accounts/accounts.ts';
import { timeText } from '../builds/progress.ts';
import type { CloudGround } from '../ground.ts';
import type { Spoken } from '../http/language.ts';
import { type Call, notFound, Refusal, type Routes, type Said, textOf } from '../http/router.ts';
import type { Kept } from '../kept.ts';

type Ground = CloudGround & { accounts: Accounts };

interface Account {
  /** Whom the key names. The key itself is never kept: there is no store to show it to. */
  name?: string;
  /** Apple's reviewers were given somebody to call. */
  hasContact?: boolean;
  linkConfirm?: boolean;
  preferShared?: boolean;
  /** When access to the hosted account was asked for. */
  askedAt?: number;
}

/**
 * Fixes the order in which both stores appear in the answers, and is the list that a request's
 * platform is checked against.
 */
const stores: StoreName[] = ['google', 'apple'];
/**
 * How long an ask for access stands before asking again counts as a new one.
 */
const dayMs = 24 * 60 * 60_000;

/** People's own store accounts and the hosted one. Every name says that no real store is behind it. */
export class StoreAccounts {
  readonly #cloud: Ground;
  /**
   * One record per person and store, under a key such as `u1 google`. A record appears with the
   * first change.
   */
  readonly #kept: Kept<{ accounts: Record<string, Account> }>;

  constructor(cloud: Ground) {
    this.#cloud = cloud;
    this.#kept = cloud.keep('store-accounts', { accounts: {} }, { accounts: { '*': { 'name?': 'string' } } });
  }

  /**
   * Somebody without a record gets an empty account, so callers can read fields without checking
   * for one.
   */
  of(userId: string, store: StoreName): Account {
    return this.#kept.value.accounts[`${userId} ${store}`] ?? {};
  }

  mayUseHosted(userId: string, store: StoreName): boolean {
    return this.#accessStatus(userId, store) === 'allowed';
  }

  routes(): Routes {
    const { signedIn } = this.#cloud.accounts;
    // Shared path of the three credential routes. `fieldsOf` runs before anything is written, so a
    // refusal thrown in it leaves the record as it was. What it returns is merged, not stored
    // whole: a field it leaves out keeps its old value.
    const changing = (fieldsOf: (body: JsonObject, store: StoreName, before: Account) => Account) =>
      signedIn((call, user) => {
        const store = storeOf(call);
        this.#change(user, store, fieldsOf(call.body, store, this.of(user.id, store)));
        return this.#credentials(user, call.locale);
      });

    return {
      'GET /api/store/credentials': signedIn(({ locale }, user) => this.#credentials(user, locale)),
      'PUT /api/store/credentials': changing((body, store, before) => {
        const data = asObject(body.data) ?? {};
        // Throws if the key is unusable, so a bad key is reported before the certificate limit is
        // looked at.
        const name = nameInKey[store](data);
        if (store === 'apple' && this.#cloud.settings.appleCertLimit && !data.dist_p12)
          throw new Refusal(409, texts.certLimit, { code: 'asc_cert_limit' });
        // Once a contact was given, a later upload without a phone number doesn't take it back;
        // deleting the credentials does.
        return { name, hasContact: before.hasContact || Boolean(textOf(data.contact_phone)) };
      }),
      'PATCH /api/store/credentials': changing(({ shared, linkConfirm, preferShared }, _store, before) => {
        // The flags belong to a connected account, so without a name there is nothing to patch.
        if (!before.name) throw notFound();
        if (shared === true) throw new Refusal(403, texts.noSharing);
        // A value that isn't boolean spreads to nothing, and the stored flag stays. With `{
        // linkConfirm: true, preferShared: 'x' }` just `linkConfirm` changes.
        return {
          ...(typeof linkConfirm === 'boolean' && { linkConfirm }),
          ...(typeof preferShared === 'boolean' && { preferShared }),
        };
      }),
      'DELETE /api/store/credentials': changing(() => ({
        name: undefined,
        hasContact: false,
        linkConfirm: false,
        preferShared: false,
      })),
      'GET /api/store/access': signedIn(({ locale }, user) => this.#access(user, locale)),
      'POST /api/store/access': signedIn((call, user) => {
        const store = storeOf(call);
        const { askedAt } = this.of(user.id, store);
        const now = this.#cloud.now();
        // Asking again within a day keeps the first time, so it can't push back a pending answer.
        // From exactly 24 hours on the time is replaced, and the wait of `storeTaskMs` starts
        // over, also after a rejection.
        if (askedAt === undefined || now - askedAt >= dayMs) this.#change(user, store, { askedAt: now });
        return this.#access(user, call.locale);
      }),
    };
  }

  /**
   * Merges over the current record. A field that is present but undefined still overwrites, which
   * is how deleting clears `name`; `askedAt` isn't among the deleted fields, so hosted access
   * outlives the person's own key.
   */
  #change(user: User, store: StoreName, fields: Account) {
    this.#kept.change(({ accounts }) => {
      accounts[`${user.id} ${store}`] = { ...this.of(user.id, store), ...fields };
    });
  }

  /**
   * The order of the checks matters: an open setting allows even people who never asked, and the
   * wait comes before the verdict. Asked at 1,000 with a `storeTaskMs` of 5,000, the status is
   * pending up to 5,999; from 6,000 on it is allowed if the setting is 'asked' and rejected
   * otherwise.
   */
  #accessStatus(userId: string, store: StoreName): StoreAccessEntry['status'] {
    const { hostedAccess, storeTaskMs } = this.#cloud.settings;
    const { askedAt } = this.of(userId, store);
    if (hostedAccess === 'open') return 'allowed';
    if (askedAt === undefined) return 'none';
    if (this.#cloud.now() < askedAt + storeTaskMs) return 'pending';
    return hostedAccess === 'asked' ? 'allowed' : 'rejected';
  }

  #access(user: User, locale: Spoken): { access: StoreAccessEntry[] } {
    const access = stores.map((platform) => {
      const { askedAt } = this.of(user.id, platform);
      return {
        platform,
        status: this.#accessStatus(user.id, platform),
        owner: texts.standIn[locale],
        requestedAt: askedAt === undefined ? undefined : timeText(askedAt),
      };
    });
    return { access };
  }

  #credentials(user: User, locale: Spoken): { credentials: StoreCredential[] } {
    const standIn = texts.standIn[locale];
    // A store gives no entry, one or two, with the person's own account ahead of the hosted one.
    // Both entries carry the same flags, since these are kept per store and not per account.
    const credentials = stores.flatMap((platform) => {
      const { name, linkConfirm = false, preferShared = false } = this.of(user.id, platform);
      const plain = { platform, can_share: false, link_confirm: linkConfirm, prefer_shared: preferShared };
      const own = { ...plain, mine: true, shared: false, label: `${standIn} · ${name}` };
      const hosted = { ...plain, mine: false, shared: true, label: standIn, owner: standIn };
      return [...(name ? [own] : []), ...(this.mayUseHosted(user.id, platform) ? [hosted] : [])];
    });
    return { credentials };
  }
}

/**
 * A platform that isn't in the list is answered as not found, so the callers below work with a
 * known store.
 */
function storeOf({ body }: Call): StoreName {
  const store = stores.find((one) => one === body.platform);
  if (!store) throw notFound();
  return store;
}

/** No refusal quotes the key: a parser's own message would. */
const nameInKey: Record<StoreName, (data: JsonObject) => string> = {
  google(data) {
    try {
      // Broken JSON throws here and an unreadable private key throws on the next line. Both are
      // caught and end in the same refusal as a key of the wrong type.
      const key = asObject(JSON.parse(textOf(data.service_account_json))) ?? {};
      createPrivateKey(textOf(key.private_key));
      if (key.type === 'service_account' && textOf(key.client_email)) return textOf(key.client_email);
    } catch {
      // Refused below, like a key of another kind.
    }
    throw new Refusal(400, texts.googleKey);
  },
  apple({ key_id, issuer_id, team_id, p8 }) {
    // All four fields must hold text before the key is parsed, so a forgotten field gets its own
    // message.
    if (![key_id, issuer_id, team_id, p8].every(textOf)) throw new Refusal(400, texts.appleKey);
    try {
      // The key must be an elliptic curve one. An RSA key parses without an error but still falls
      // through to the refusal. The account is then named by its team.
      if (createPrivateKey(textOf(p8)).asymmetricKeyType === 'ec') return textOf(team_id);
    } catch {
      // Refused below, like a key of another kind.
    }
    throw new Refusal(400, texts.p8);
  },
};

const texts = {
  standIn: {
    zh: '本机模拟（不是真商店）',
    en: 'Local stand-in (no real store)',
    id: 'Tiruan lokal (bukan toko asli)',
  },
  noSharing: {
    zh: '这个账号不能共享给别人',
    en: "This account can't be shared",
    id: 'Akun ini tidak bisa dibagikan',
  },
  googleKey: {
    zh: '这不是可用的服务账号密钥（invalid_grant）',
    en: 'This is no usable key of a service account (invalid_grant)',
    id: 'Ini bukan kunci akun layanan yang bisa dipakai (invalid_grant)',
  },
  appleKey: {
    zh: '要填 Key ID、Issuer ID、Team ID 和 .p8 密钥',
    en: 'The key ID, issuer ID, team ID and .p8 key are all needed',
    id: 'Key ID, Issuer ID, Team ID, dan kunci .p8 wajib diisi',
  },
  p8: {
    zh: '这个 .p8 文件不是苹果的 API 密钥',
    en: 'This .p8 file is no API key of Apple',
    id: 'File .p8 ini bukan kunci API Apple',
  },
  certLimit: {
    zh: '这个团队的发布证书已经满了。请吊销一张，或上传现有证书的 .p12',
    en: 'This team has no room for another distribution certificate. Revoke one, or upload the .p12 of one you have',
    id: 'Sertifikat distribusi tim ini sudah penuh. Cabut salah satu, atau unggah .p12 dari yang sudah ada',
  },
} satisfies Record<string, Said>;
