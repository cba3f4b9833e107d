import { createAction, createSlice, type PayloadAction } from '@reduxjs/toolkit';
import type { StoreState } from '../store/storeAccess';

export type CustomerId = string | number;

/** The profile as the cloud reports it. It may have more fields than the app uses. */
export interface UserProfile {
  id?: string;
  firstName?: string;
  lastName?: string;
  email?: string;
  /** The user's language, such as "de". */
  locale?: string;
  /** Identifies the user on the cloud's WebSocket, where the app registers and publishes changes. */
  smoId?: CustomerId;
  /** The same as `id`. The app adds this field at the login. */
  accountId?: string;
  isConfirmedEmail: boolean;
}

export interface AccountState {
  /** The bearer token of the cloud account, or "" if nobody is logged in. */
  accountToken: string;
  user: UserProfile;
  terms: boolean;
  /** Whether a login is in progress. */
  isLoading: boolean;
}

interface LogoutOptions {
  /**
   * Whether changes that the cloud doesn't have yet are discarded, instead of being kept for the owner's next login. Set
   * if the account was deleted, or if the app switches to another cloud.
   */
  discardsHome: boolean;
}

declare module '../store/storeAccess' {
  interface StoreState {
    account: AccountState;
  }
}

const initialState: AccountState = {
  accountToken: '',
  user: { isConfirmedEmail: false },
  terms: false,
  isLoading: false,
};

export const accountSlice = createSlice({
  name: 'account',
  initialState,
  reducers: {
    setAccount: (_state, { payload }: PayloadAction<AccountState>) => payload,
    updateProfile: (state, { payload }: PayloadAction<Partial<UserProfile>>) => {
      Object.assign(state.user, payload);
    },
    setAccountToken: (state, { payload }: PayloadAction<string>) => {
      state.accountToken = payload;
    },
    setLoading: (state, { payload }: PayloadAction<boolean>) => {
      state.isLoading = payload;
    },
    setTermsAccepted: (state, { payload }: PayloadAction<boolean>) => {
      state.terms = payload;
    },
    logout: (_state, _action: PayloadAction<LogoutOptions | undefined>) => initialState,
  },
});

export const accountActions = accountSlice.actions;

/** Dispatched after a login, when the token and the profile are stored and the user's data can be fetched. */
export const loggedInSignal = createAction('signal/loggedIn');
/**
 * Fetches the profile again, since the e-mail address may have been confirmed in the meantime. Sends no e-mail, despite
 * its name.
 */
export const resendConfirmationEmailSignal = createAction('signal/resendConfirmationEmail');

type WithAccount = Pick<StoreState, 'account'>;

export const getAccountToken = (state: WithAccount): string => state.account.accountToken;
/** Returns the token, which is empty if nobody is logged in. */
export const isLoggedIn = getAccountToken;
export const getProfile = (state: WithAccount): UserProfile => state.account.user;
export const getEmailConfirmed = (state: WithAccount): boolean => state.account.user.isConfirmedEmail;
export const getLoading = (state: WithAccount): boolean => state.account.isLoading ?? false;
export const getTermsAccepted = (state: WithAccount): boolean => state.account.terms;
export const getUserId = (state: Partial<WithAccount>): string => state.account?.user?.id ?? '';
