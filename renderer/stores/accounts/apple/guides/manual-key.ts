import type { AppleCredential } from '../../../../../shared/records/publishing/store-account.ts';

export type KeyField = Exclude<keyof AppleCredential, 'p8' | 'dist_p12'>;

/** The form holds the files, never what is in them. */
export type ManualKey = Partial<Record<KeyField, string>> & { p8?: File; dist_p12?: File };

const ids = ['key_id', 'issuer_id', 'team_id'] as const;
const contact = ['contact_first_name', 'contact_last_name', 'contact_phone', 'contact_email'] as const;

/** A key that replaces another keeps that one's contact. */
export const isKeyComplete = (form: ManualKey, replaces: boolean): form is ManualKey & { p8: File } =>
  form.p8 !== undefined && [...ids, ...(replaces ? [] : contact)].every((field) => form[field]?.trim());

async function readFileBase64(file: File): Promise<string> {
  const bytes = new Uint8Array(await file.arrayBuffer());
  return btoa(Array.from(bytes, (byte) => String.fromCharCode(byte)).join(''));
}

/** Reads the files. An empty field is not sent, since it would take the place of the stored one. */
export async function credentialOf(form: ManualKey & { p8: File }): Promise<AppleCredential> {
  const { p8, dist_p12, dist_p12_password, key_id = '', issuer_id = '', team_id = '' } = form;
  const credential: AppleCredential = { key_id, issuer_id, team_id, p8: await p8.text() };
  for (const field of contact) if (form[field]?.trim()) credential[field] = form[field];
  return dist_p12
    ? { ...credential, dist_p12: await readFileBase64(dist_p12), dist_p12_password }
    : credential;
}
