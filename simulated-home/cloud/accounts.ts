import { randomUUID } from 'node:crypto';
import type { DataFile } from '../dataFile.ts';
import { HOME_WIFI, type Household } from '../household.ts';
import { HttpError, type Request, type Route } from '../httpRouter.ts';
import type { Account, CloudData, SettingsDocument } from './cloudData.ts';
import { createToken, hashPassword, hashToken } from './passwords.ts';
import type { Cloud } from './startCloud.ts';

/** The account that owns the demo household; everybody may know its password. */
export const demoAccount = { email: 'demo@tovra.example', password: 'welcome-home' };

export type NewAccount = Pick<Account, 'email' | 'firstName' | 'lastName' | 'locale'> & { password: string };

export const emptySettings = (): SettingsDocument => ({
  rooms: [],
  devices: [],
  deviceGroups: [],
  routines: [],
  timers: [],
  automations: [],
  configuration: { isAlexaLinked: false, isVanteriBlackSkinUser: false, locale: 'de|en' },
});

export async function createAccount({ password, ...person }: NewAccount): Promise<Account> {
  return {
    ...person,
    id: randomUUID(),
    smoId: randomUUID(),
    isConfirmedEmail: false,
    password: await hashPassword(password),
    settings: emptySettings(),
  };
}

/** Addresses are the same whatever their letter case: one screen of the app keeps it, another does not. */
export const findByEmail = ({ accounts }: CloudData, email: string): Account | undefined =>
  accounts.find((account) => account.email.toLowerCase() === email.trim().toLowerCase());

/** The demo account is there after every start, with its known password, whatever was done to it. */
export async function prepareDemoAccount(data: DataFile<CloudData>, household: Household): Promise<void> {
  const password = await hashPassword(demoAccount.password);
  const existing = findByEmail(data.value, demoAccount.email);
  if (existing) {
    data.change(() => {
      existing.password = password;
    });
    return;
  }
  const account = await createAccount({ ...demoAccount, firstName: 'Robin', lastName: 'Demo', locale: 'en' });
  account.isConfirmedEmail = true;
  const { devices, rooms, deviceGroups } = structuredClone(household);
  Object.assign(account.settings, { devices, rooms, deviceGroups });
  account.settings.configuration.ssid = HOME_WIFI;
  data.change(({ accounts }) => accounts.push(account));
}

/** Logs the account in; the answer is its new bearer token. */
export function issueToken(data: DataFile<CloudData>, accountId: string): string {
  const token = createToken();
  data.change(({ tokens }) => {
    tokens[hashToken(token)] = { accountId };
  });
  return token;
}

/** The account whose token a request carries. */
export function authenticate({ headers }: Request, { value }: DataFile<CloudData>): Account {
  const token = headers.authorization?.match(/^Bearer (.+)$/)?.[1];
  const holder = token && value.tokens[hashToken(token)];
  const account = holder && value.accounts.find(({ id }) => id === holder.accountId);
  if (!account) throw new HttpError(401, 'Unauthorized');
  return account;
}

export type AccountHandler = (
  request: Request,
  given: { cloud: Cloud; account: Account },
) => ReturnType<Route<Cloud>['handle']>;

/** A handler for logged-in callers only. */
export const forAccount =
  (handle: AccountHandler): Route<Cloud>['handle'] =>
  (request, cloud) =>
    handle(request, { cloud, account: authenticate(request, cloud.data) });
