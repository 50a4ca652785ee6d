/*
 * Lets a project's owner invite and remove people, and lets the invited accept or decline. An
 * invitation is kept on the copy under an email address and is matched with whoever is signed in
 * with that address. Accepting moves the person from the invitations to the editors, from where
 * the sync routes let them in. People and open invitations share one limit, checked when a new
 * invitation is made.
 */
import { randomUUID } from 'node:crypto';
import { cleanEmail, type User } from '../accounts/accounts.ts';
import type { Cloud } from '../cloud.ts';
import type { Spoken } from '../http/language.ts';
import { notFound, Refusal, type Routes, type Said, textOf } from '../http/router.ts';
import { type Copies, type Copy, roleIn } from './copies.ts';

/** Open invitations count. */
const mostPeople = 5;

/** Who works on a project, and who is invited to. */
export function memberRoutes({ accounts, mailbox }: Cloud, copies: Copies): Routes {
  // The owner comes first, then the editors in the order they joined.
  const peopleOf = (copy: Copy) =>
    [copy.owner, ...copy.editors].map((id) => ({ ...copies.person(id), role: roleIn(copy, id) }));
  const membersOf = (copy: Copy, user: User) => ({
    role: roleIn(copy, user.id),
    members: peopleOf(copy),
    invites: copy.invites.map((invite) => ({
      ...invite,
      registered: accounts.list().some(({ email }) => email === invite.email),
    })),
  });
  // Searches all copies, since an invited person isn't on the project yet and can't reach it by
  // its id.
  const invitesTo = ({ email }: User) =>
    copies
      .all()
      .flatMap((copy) => copy.invites.filter((one) => one.email === email).map(({ id }) => ({ id, copy })));
  const withdraw = (copy: Copy, inviteId: string) =>
    copies.change(() => {
      // An id that matches nothing leaves the list as it was.
      copy.invites = copy.invites.filter(({ id }) => id !== inviteId);
    });

  return {
    'GET /api/sync/invites': accounts.signedIn((_call, user) => ({
      invites: invitesTo(user).map(({ id, copy }) => ({
        id,
        inviter_name: copies.person(copy.owner).name,
        project_name: copy.version.name,
      })),
    })),
    'POST /api/sync/invites/:id': accounts.signedIn(({ params, body }, user) => {
      // Looking among the person's own invitations means that an id meant for somebody else is
      // answered like a withdrawn one.
      const invite = invitesTo(user).find(({ id }) => id === params.id);
      if (!invite) throw new Refusal(404, texts.withdrawn);
      // Checked before the withdrawal, so an unknown action leaves the invitation open.
      if (body.action !== 'accept' && body.action !== 'decline') throw notFound();
      // Either answer uses up the invitation. When accepted, its place passes to the new editor,
      // so the project's total stays the same and the limit needs no second check.
      withdraw(invite.copy, invite.id);
      if (body.action === 'decline') return {};
      copies.change(() => invite.copy.editors.push(user.id));
      return { result: { project_id: invite.copy.version.project_id } };
    }),
    'GET /api/sync/:projectId/members': copies.reached((_call, copy, user) => membersOf(copy, user)),
    'POST /api/sync/:projectId/members': copies.reached(({ body, locale }, copy, user) => {
      if (copy.owner !== user.id) throw new Refusal(403, texts.ownerOnly);
      const email = cleanEmail(textOf(body.email));
      // Covers the owner too, so owners can't invite themselves.
      if (peopleOf(copy).some((person) => person.email === email)) throw new Refusal(409, texts.member);
      // An address that is already invited skips the limit and gets no second entry, but the mail
      // below is sent again. Inviting twice thus serves as a reminder.
      if (!copy.invites.some((invite) => invite.email === email)) {
        // With an owner, two editors and one open invitation the sum is 4, and one more fits. At 5
        // the next is refused.
        if (peopleOf(copy).length + copy.invites.length >= mostPeople) throw new Refusal(409, texts.full);
        copies.change(() => copy.invites.push({ id: randomUUID(), email }));
      }
      // The mail is in the language of the owner's request, as the invited person's isn't looked
      // up.
      mailbox.send({ to: email, ...inviteMail(copies.person(user.id).name, copy.version.name, locale) });
      return membersOf(copy, user);
    }),
    'DELETE /api/sync/:projectId/members': copies.reached(({ body }, copy, user) => {
      if (copy.owner !== user.id) throw new Refusal(403, texts.ownerOnly);
      // An invitation id takes precedence if both are sent. Owners naming themselves change
      // nothing, because a project can't be left without its owner.
      if (body.invite_id) withdraw(copy, textOf(body.invite_id));
      else if (body.user_id !== user.id) copies.dismiss(copy, textOf(body.user_id));
      return membersOf(copy, user);
    }),
  };
}

/**
 * Builds the texts in all three languages and picks one by locale.
 */
const inviteMail = (inviter: string, project: string, locale: Spoken) =>
  ({
    zh: { subject: `${inviter} 邀请你一起做「${project}」`, text: '用这个邮箱登录澄舟，就能看到邀请。' },
    en: {
      subject: `${inviter} invited you to “${project}”`,
      text: 'Sign in to Tova with this address to see the invitation.',
    },
    id: {
      subject: `${inviter} mengundangmu ke “${project}”`,
      text: 'Masuk ke Tova dengan alamat ini untuk melihat undangannya.',
    },
  })[locale];

const texts = {
  ownerOnly: {
    zh: '只有项目的所有者可以邀请或移除成员',
    en: "Only the project's owner can invite and remove people",
    id: 'Hanya pemilik proyek yang bisa mengundang dan mengeluarkan orang',
  },
  member: {
    zh: '这个人已经在项目里了',
    en: 'This person is part of the project already',
    id: 'Orang ini sudah ada di proyek',
  },
  full: {
    zh: `每个项目最多 ${mostPeople} 个人（含未接受的邀请）`,
    en: `A project can have at most ${mostPeople} people, open invitations included`,
    id: `Satu proyek maksimal ${mostPeople} orang, termasuk undangan yang belum dijawab`,
  },
  withdrawn: {
    zh: '这个邀请已经失效，请对方重新邀请',
    en: 'This invitation is no longer open. Ask for a new one',
    id: 'Undangan ini sudah tidak berlaku. Minta undangan baru',
  },
} satisfies Record<string, Said>;
