import type { Household } from '../household.ts';

/** The account-wide document that the apps of an account share; more fields are kept as they come. */
export interface SettingsDocument extends Household {
  routines: unknown[];
  timers: unknown[];
  automations: unknown[];
  configuration: Record<string, unknown>;
}

export interface Account {
  id: string;
  /** The customer id by which the account's apps register on the websocket. */
  smoId: string;
  email: string;
  firstName: string;
  lastName: string;
  locale: string;
  isConfirmedEmail: boolean;
  /** Salt and scrypt hash, both hexadecimal. */
  password: { salt: string; hash: string };
  settings: SettingsDocument;
}

/** Everything the cloud keeps. */
export interface CloudData {
  accounts: Account[];
  /** Who holds a bearer token, by the token's hash: whoever reads the file cannot use it to log in. */
  tokens: Record<string, { accountId: string }>;
}

export const emptyCloudData = (): CloudData => ({ accounts: [], tokens: {} });
