import { createPrivateKey } from 'node:crypto';
import { asObject, type JsonObject } from '../../../shared/as-object.ts';
import type { Locale } from '../../../shared/messages/languages.ts';
import type {
  StoreAccessEntry,
  StoreCredential,
  StoreName,
} from '../../../shared/records/publishing/store-account.ts';
import type { User } from '../accounts/accounts.ts';
import { timeText } from '../builds/progress.ts';
import type { Cloud } from '../cloud.ts';
import { type Call, notFound, Refusal, type Routes, type Said, textOf } from '../http/router.ts';
import type { Kept } from '../kept.ts';

interface Account {
  /** Whom the key names. The key itself is never kept: there is no store to show it to. */
  name?: string;
  linkConfirm?: boolean;
  preferShared?: boolean;
  /** When access to the hosted account was asked for. */
  askedAt?: number;
}

const stores: StoreName[] = ['google', 'apple'];
const dayMs = 24 * 60 * 60_000;

/** People's own store accounts and the hosted one. Every name says that no real store is behind it. */
export class StoreAccounts {
  readonly #cloud: Cloud;
  readonly #kept: Kept<{ accounts: Record<string, Account> }>;

  constructor(cloud: Cloud) {
    this.#cloud = cloud;
    this.#kept = cloud.keep('store-accounts', { accounts: {} }, { accounts: { '*': { 'name?': 'string' } } });
  }

  of(userId: string, store: StoreName): Account {
    return this.#kept.value.accounts[`${userId} ${store}`] ?? {};
  }

  routes(): Routes {
    const { signedIn } = this.#cloud.accounts;
    const changing = (fieldsOf: (body: JsonObject, store: StoreName, before: Account) => Account) =>
      signedIn((call, user) => {
        const store = storeOf(call);
        this.#change(user, store, fieldsOf(call.body, store, this.of(user.id, store)));
        return this.#credentials(user, call.locale);
      });

    return {
      'GET /api/store/credentials': signedIn(({ locale }, user) => this.#credentials(user, locale)),
      'PUT /api/store/credentials': changing(({ data }, store) => ({
        name: nameInKey[store](asObject(data) ?? {}),
      })),
      'PATCH /api/store/credentials': changing(({ shared, linkConfirm, preferShared }, _store, before) => {
        if (!before.name) throw notFound();
        if (shared === true) throw new Refusal(403, texts.noSharing);
        return {
          ...(typeof linkConfirm === 'boolean' && { linkConfirm }),
          ...(typeof preferShared === 'boolean' && { preferShared }),
        };
      }),
      'DELETE /api/store/credentials': changing(() => ({
        name: undefined,
        linkConfirm: false,
        preferShared: false,
      })),
      'GET /api/store/access': signedIn(({ locale }, user) => this.#access(user, locale)),
      'POST /api/store/access': signedIn((call, user) => {
        const store = storeOf(call);
        const { askedAt } = this.of(user.id, store);
        const now = this.#cloud.now();
        if (askedAt === undefined || now - askedAt >= dayMs) this.#change(user, store, { askedAt: now });
        return this.#access(user, call.locale);
      }),
    };
  }

  #change(user: User, store: StoreName, fields: Account) {
    this.#kept.change(({ accounts }) => {
      accounts[`${user.id} ${store}`] = { ...this.of(user.id, store), ...fields };
    });
  }

  #accessStatus(user: User, store: StoreName): StoreAccessEntry['status'] {
    const { hostedAccess, storeTaskMs } = this.#cloud.settings;
    const { askedAt } = this.of(user.id, store);
    if (hostedAccess === 'open') return 'allowed';
    if (askedAt === undefined) return 'none';
    if (this.#cloud.now() < askedAt + storeTaskMs) return 'pending';
    return hostedAccess === 'asked' ? 'allowed' : 'rejected';
  }

  #access(user: User, locale: Locale): { access: StoreAccessEntry[] } {
    const access = stores.map((platform) => {
      const { askedAt } = this.of(user.id, platform);
      return {
        platform,
        status: this.#accessStatus(user, platform),
        owner: texts.standIn[locale],
        requestedAt: askedAt === undefined ? undefined : timeText(askedAt),
      };
    });
    return { access };
  }

  #credentials(user: User, locale: Locale): { credentials: StoreCredential[] } {
    const standIn = texts.standIn[locale];
    const credentials = stores.flatMap((platform) => {
      const { name, linkConfirm = false, preferShared = false } = this.of(user.id, platform);
      const plain = { platform, can_share: false, link_confirm: linkConfirm, prefer_shared: preferShared };
      const own = { ...plain, mine: true, shared: false, label: `${standIn} · ${name}` };
      const hosted = { ...plain, mine: false, shared: true, label: standIn, owner: standIn };
      return [...(name ? [own] : []), ...(this.#accessStatus(user, platform) === 'allowed' ? [hosted] : [])];
    });
    return { credentials };
  }
}

function storeOf({ body }: Call): StoreName {
  const store = stores.find((one) => one === body.platform);
  if (!store) throw notFound();
  return store;
}

/** No refusal quotes the key: a parser's own message would. */
const nameInKey: Record<StoreName, (data: JsonObject) => string> = {
  google(data) {
    try {
      const key = asObject(JSON.parse(textOf(data.service_account_json))) ?? {};
      createPrivateKey(textOf(key.private_key));
      if (key.type === 'service_account' && textOf(key.client_email)) return textOf(key.client_email);
    } catch {
      // Refused below, like a key of another kind.
    }
    throw new Refusal(400, texts.googleKey);
  },
  apple({ key_id, issuer_id, team_id, p8 }) {
    if (![key_id, issuer_id, team_id, p8].every(textOf)) throw new Refusal(400, texts.appleKey);
    return textOf(team_id);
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
} satisfies Record<string, Said>;
