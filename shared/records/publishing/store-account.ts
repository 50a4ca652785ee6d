export type StoreName = 'google' | 'apple';

/** A store account that the person can publish with: their own, or one that somebody shares. */
export interface StoreCredential {
  platform: StoreName;
  mine: boolean;
  shared: boolean;
  label: string;
  owner?: string;
  can_share: boolean;
  /** Links that confirm a task work without signing in. */
  link_confirm: boolean;
  /** The platform's shared account goes before the person's own. */
  prefer_shared: boolean;
}

/** Whether the person may use the platform's own account at a store. */
export interface StoreAccessEntry {
  platform: StoreName;
  status: 'none' | 'pending' | 'rejected' | 'allowed';
  owner: string;
  requestedAt?: string;
}

export interface GoogleCredential {
  service_account_json: string;
}

export interface AppleCredential {
  key_id: string;
  issuer_id: string;
  team_id: string;
  p8: string;
  contact_first_name?: string;
  contact_last_name?: string;
  contact_phone?: string;
  contact_email?: string;
  /** The distribution certificate, in base64. */
  dist_p12?: string;
  dist_p12_password?: string;
}
