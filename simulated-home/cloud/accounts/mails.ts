import type { Cloud } from '../cloud.ts';
import type { Account, Mail } from '../cloudData.ts';
import { createToken } from './passwords.ts';

const MOST_MAILS = 100;

/** How long the link of a mail can be used. */
const LINK_LIFE = 24 * 60 * 60_000;

/** "Sends" a mail: it appears on the mailbox page. */
export function sendMail({ data, now, log, url }: Cloud, account: Account, kind: Mail['kind']): void {
  const mail: Mail = {
    id: createToken(),
    accountId: account.id,
    kind,
    to: account.email,
    sentAt: now(),
    isUsed: false,
  };
  data.change((all) => {
    all.mails = [mail, ...all.mails].slice(0, MOST_MAILS);
  });
  log(`A mail for ${account.email} has arrived at ${url}/mailbox`);
}

/** The mail whose link this is, as long as it can be used, and the account that it speaks of. */
export function findUsableMail(
  { data, now }: Cloud,
  id: string,
  kind: Mail['kind'],
): { mail: Mail; account: Account } | null {
  const mail = data.value.mails.find((candidate) => candidate.id === id && candidate.kind === kind);
  const account = mail && data.value.accounts.find((candidate) => candidate.id === mail.accountId);
  if (!account || mail.isUsed || now() - mail.sentAt > LINK_LIFE) return null;
  return { mail, account };
}
