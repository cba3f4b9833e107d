import { randomUUID } from 'node:crypto';
import { z } from 'zod';
import { HttpError, type Request, type Route } from '../../server/httpRouter.ts';
import type { Cloud } from '../cloud.ts';
import type { Account, CloudData } from '../cloudData.ts';
import { builtInScenes } from './builtInScenes.ts';
import { createToken, hashPassword, hashToken } from './passwords.ts';

export const Password = z.string().min(8);

export type NewAccount = Pick<Account, 'email' | 'firstName' | 'lastName' | 'locale'> & { password: string };

export async function createAccount(cloudUrl: string, newAccount: NewAccount): Promise<Account> {
  const { password, ...person } = newAccount;
  return {
    ...person,
    id: randomUUID(),
    smoId: randomUUID(),
    isConfirmedEmail: false,
    password: await hashPassword(password),
    accepted: {},
    settings: {
      rooms: [],
      devices: [],
      deviceGroups: [],
      routines: [],
      timers: [],
      automations: [],
      // Empty, because the app treats any stored value as the user's choice. With `false`, music sync would stay off.
      configuration: {},
    },
    effects: await builtInScenes(cloudUrl),
    pushSubscriptions: {},
    alexa: { isLinked: false },
  };
}

/** Finds an account by its e-mail address, ignoring case: some screens of the app send it in lower case. */
export const findByEmail = ({ accounts }: CloudData, email: string): Account | undefined =>
  accounts.find((account) => account.email.toLowerCase() === email.trim().toLowerCase());

/** Logs in to the account, and returns the new bearer token. */
export function issueToken({ data }: Cloud, account: Account): string {
  const token = createToken();
  data.change(({ tokens }) => {
    tokens[hashToken(token)] = { accountId: account.id };
  });
  return token;
}

function revokeTokens({ data }: Cloud, account: Account): void {
  data.change((all) => {
    all.tokens = Object.fromEntries(
      Object.entries(all.tokens).filter(([, { accountId }]) => accountId !== account.id),
    );
  });
}

/** Changes the password, which logs out all phones. */
export async function changePassword(cloud: Cloud, account: Account, password: string): Promise<void> {
  const hashed = await hashPassword(password);
  cloud.data.change(() => {
    account.password = hashed;
  });
  revokeTokens(cloud, account);
}

export function removeAccount(cloud: Cloud, account: Account): void {
  revokeTokens(cloud, account);
  cloud.io.in(account.smoId).socketsLeave(account.smoId);
  cloud.data.change((all) => {
    const belongsToOthers = ({ accountId }: { accountId: string }) => accountId !== account.id;
    all.accounts = all.accounts.filter(({ id }) => id !== account.id);
    all.devices = all.devices.filter(belongsToOthers);
    all.mails = all.mails.filter(belongsToOthers);
    all.filters = all.filters.filter(belongsToOthers);
  });
}

function authenticate({ headers }: Request, { value }: Cloud['data']): Account {
  const token = headers.authorization?.match(/^Bearer (.+)$/)?.[1];
  const holder = token && value.tokens[hashToken(token)];
  const account = holder && value.accounts.find(({ id }) => id === holder.accountId);
  if (!account) throw new HttpError(401, 'Unauthorized');
  return account;
}

export interface Caller {
  cloud: Cloud;
  account: Account;
}

type Handler<Context> = (request: Request, context: Context) => ReturnType<Route<Cloud>['handle']>;

/** Wraps a handler so that it only accepts requests with a valid token. */
export const forAccount =
  (handle: Handler<Caller>): Route<Cloud>['handle'] =>
  (request, cloud) =>
    handle(request, { cloud, account: authenticate(request, cloud.data) });

/** Like `forAccount`, for handlers that only read. A simulated fault can make them return outdated data. */
export const forReader = (handle: Handler<Caller>): Route<Cloud>['handle'] =>
  forAccount((request, { cloud, account }) => {
    const { accounts } = request.behind ? cloud.data.valueBefore(request.behind) : cloud.data.value;
    return handle(request, { cloud, account: accounts.find(({ id }) => id === account.id) ?? account });
  });
