import type { Cloud } from '../cloud.ts';
import type { Account, Mail } from '../cloudData.ts';
import { createToken } from './passwords.ts';

const MAX_MAILS = 100;

const LINK_LIFETIME_MS = 24 * 60 * 60_000;

/** Simulates sending a mail by adding it to the mailbox page. */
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
    all.mails = [mail, ...all.mails].slice(0, MAX_MAILS);
  });
  log(`New email for ${account.email}, see ${url}/mailbox`);
}

/** Returns the mail with this id and its account, or null if its link is unknown, used or expired. */
export function findUsableMail(
  { data, now }: Cloud,
  id: string,
  kind: Mail['kind'],
): { mail: Mail; account: Account } | null {
  const mail = data.value.mails.find((candidate) => candidate.id === id && candidate.kind === kind);
  const account = mail && data.value.accounts.find((candidate) => candidate.id === mail.accountId);
  if (!account || mail.isUsed || now() - mail.sentAt > LINK_LIFETIME_MS) return null;
  return { mail, account };
}
