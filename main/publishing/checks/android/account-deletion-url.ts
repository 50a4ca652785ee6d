import { isHostedPolicy } from '../../drafts/privacy/policy-address.ts';
import type { CheckContext } from '../check-context.ts';
import type { CheckSpec } from '../check-item.ts';
import { exemptFromDeletion } from '../code/code-signals.ts';
import { addressWith, codeFiles, isSourceFile, siblingFiles } from '../code/search-code.ts';
import type { CodeFile } from '../code/walk-code-files.ts';

const webFolder =
  /^(?:apps\/(?:web|server|api|site|www)|server|backend|api|web|website|site|www|landing|public|(?:supabase\/)?functions)\//;
const deletionWord = /delete[-_]?(?:my[-_]?)?account|account[-_]delet(?:ion|e)|hapus[-_]?akun/i;
const deletionText =
  /(?:删除|注销)[账帐]号|[账帐]号删除|delete\s+(?:(?:your|my)\s+)?account|account\s+deletion|hapus\s+akun/i;

/** Google Play's Data safety form asks for a web page on which people can have their account deleted. */
export async function accountDeletionUrlCheck(context: CheckContext): Promise<CheckSpec> {
  const check = { id: 'android.accountDeletionUrl', severity: 'warn' } as const;
  const exempt = await exemptFromDeletion(context);
  if (exempt) return { ...check, ...exempt };
  // The policy that the platform hosts says how to have an account deleted.
  if (isHostedPolicy(context.identifiers?.privacyPolicyUrl?.trim() ?? '')) {
    return { ...check, status: 'pass', reason: 'hosted' };
  }
  const files = (await Promise.all([codeFiles(context), siblingFiles(context)])).flat();
  const onWeb = files.filter(({ rel }) => webFolder.test(rel));
  const page = onWeb.find(isDeletionPage) ?? files.find(({ text }) => addressWith(text, deletionWord));
  if (page) return { ...check, status: 'pass', vars: { where: page.rel } };
  return { ...check, status: 'fail', fix: { files: [], aiFixable: onWeb.length > 0 } };
}

const isDeletionPage = ({ rel, text }: CodeFile): boolean =>
  deletionWord.test(rel) ||
  (isSourceFile(rel) && hasDeletionRoute(text)) ||
  (/\.(html?|vue|svelte|[tj]sx)$/i.test(rel) && deletionText.test(text));

/** What lies under `/api/` is for programs; nobody can open it. */
const hasDeletionRoute = (text: string): boolean =>
  (text.match(/["'`]\/(?!api\/)[\w/-]*(?=["'`])/g) ?? []).some(
    (route) => deletionWord.test(route) || /account\/delete/i.test(route),
  );
