import { createAction, createSlice, type PayloadAction } from '@reduxjs/toolkit';
import type { StoreState } from '../store/storeAccess';

export type CustomerId = string | number;

/** The profile as the cloud reports it; it may hold more than the app reads. */
export interface UserProfile {
  id?: string;
  firstName?: string;
  lastName?: string;
  email?: string;
  /** The profile's language. */
  locale?: string;
  /** The customer id under which the websocket registers and the settings are published, as it came. */
  smoId?: CustomerId;
  /** The account's id once more, under the name that the login stores it by. */
  accountId?: string;
  isConfirmedEmail: boolean;
}

export interface AccountState {
  /** Bearer token of the cloud account; "" means nobody is logged in. */
  accountToken: string;
  user: UserProfile;
  terms: boolean;
  /** A login is in progress. */
  isLoading: boolean;
}

interface Leaving {
  /** Nobody will ever log in to the account again: what the cloud has yet to take waits for no one. */
  isAccountGone: boolean;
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
    logout: (_state, _action: PayloadAction<Leaving | undefined>) => initialState,
  },
});

export const accountActions = accountSlice.actions;

/** Token and profile are stored: the user's data may be fetched. */
export const loggedInSignal = createAction('signal/loggedIn');
/** Sends no e-mail: the profile is read again, as its address may have been confirmed meanwhile. */
export const resendConfirmationEmailSignal = createAction('signal/resendConfirmationEmail');

type WithAccount = Pick<StoreState, 'account'>;

export const getAccountToken = (state: WithAccount): string => state.account.accountToken;
/** The token itself: a non-empty text means logged in. */
export const isLoggedIn = getAccountToken;
export const getProfile = (state: WithAccount): UserProfile => state.account.user;
export const getEmailConfirmed = (state: WithAccount): boolean => state.account.user.isConfirmedEmail;
export const getLoading = (state: WithAccount): boolean => state.account.isLoading ?? false;
export const getTermsAccepted = (state: WithAccount): boolean => state.account.terms;
export const getUserId = (state: Partial<WithAccount>): string => state.account?.user?.id ?? '';
