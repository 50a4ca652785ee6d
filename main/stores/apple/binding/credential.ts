import type { AppleCredential } from '../../../../shared/records/publishing/store-account.ts';
import { isAppleId } from '../sign-token.ts';
import { AscBindError } from './bind-error.ts';
import type { KeyMaterial } from './generate-key.ts';

export interface BindAnswer {
  phone?: string;
  teamId?: string;
}

/** What the cloud keeps of an account. Throws when an answer that was needed won't do. */
export function credentialOf(keys: KeyMaterial, answer: BindAnswer, needsPhone: boolean): AppleCredential {
  const phone = answer.phone?.trim() ?? '';
  if (needsPhone && !/^\+?[\d ()-]{6,24}$/.test(phone)) throw new AscBindError('bind_failed', 'asc.badPhone');
  const teamId = keys.teamId ?? answer.teamId?.trim().toUpperCase();
  if (!isAppleId(teamId)) throw new AscBindError('bind_failed', 'asc.badTeamId');

  const { firstName, lastName, email } = keys.session;
  const name = firstName || lastName;
  return {
    key_id: keys.keyId,
    issuer_id: keys.issuerId,
    team_id: teamId,
    p8: keys.p8,
    ...(needsPhone && {
      ...(name && { contact_first_name: name, contact_last_name: lastName || firstName }),
      contact_phone: phone,
      ...(email && { contact_email: email }),
    }),
  };
}
