import type { AccountState, UserProfile } from '#/core/account/accountSlice';
import type { JsonRequest } from '#/core/requests/request';
import { sendToCloud } from './askCloud';
import {
  accountSchema,
  type LoginAnswer,
  loginSchema,
  profileSchema,
  profileUpdateSchema,
  type SuccessAnswer,
  successSchema,
} from './cloudAnswers';
import { createAnonymousHeaders, createHeaders, createRequestId } from './requestHeaders';

const AUTH_TIMEOUT_MS = 10_000;

export interface Credentials {
  email: string;
  password: string;
}

export interface Registration extends Credentials {
  firstName: string;
  lastName: string;
  acceptedDataPrivacyPolicyVersion: string;
  acceptedTermsOfUseVersion: string;
  locale: string;
}

export type ProfileFields = Pick<UserProfile, 'firstName' | 'lastName' | 'locale'>;

/** Names this phone at the push service. */
export interface PushSubscription {
  subscriptionId: string;
}

async function ask(
  method: JsonRequest['method'],
  path: string,
  headers: Record<string, string>,
  body?: unknown,
): Promise<unknown> {
  const request = { method, path: `/auth/${path}`, headers, body, timeout: AUTH_TIMEOUT_MS };
  return (await sendToCloud(request)).data;
}

/** Without a token there is nobody to speak for. */
const headersOf = (token: string) => (token ? createHeaders(token) : createAnonymousHeaders());

/** The account itself: who it belongs to and who may use it. */
export const authService = {
  async login(credentials: Credentials): Promise<LoginAnswer> {
    return loginSchema.parse(await ask('POST', 'login', createAnonymousHeaders(), credentials));
  },

  /** Answers the new account record. */
  async register(data: Registration): Promise<AccountState> {
    return accountSchema.parse(await ask('POST', 'register', createAnonymousHeaders(data.locale), data));
  },

  async profile(token: string): Promise<UserProfile> {
    return profileSchema.parse(await ask('GET', 'profile', headersOf(token)));
  },

  async updateProfile(
    token: string,
    { firstName, lastName, locale }: ProfileFields,
  ): Promise<Partial<UserProfile>> {
    const body = { firstName, lastName, ...(locale && { locale }) };
    return profileUpdateSchema.parse(await ask('PUT', 'profile', headersOf(token), body));
  },

  remove: (token: string): Promise<unknown> => ask('DELETE', 'profile', headersOf(token)),

  async changePassword(token: string, oldPassword: string, newPassword: string): Promise<SuccessAnswer> {
    const body = { oldPassword, newPassword };
    return successSchema.parse(await ask('POST', 'changePassword', headersOf(token), body));
  },

  confirmationEmail: (token: string): Promise<unknown> =>
    ask('POST', 'requestConfirmationEmail', headersOf(token)),

  async requestPasswordReset(email: string): Promise<SuccessAnswer> {
    return successSchema.parse(await ask('POST', 'requestPasswordReset', createRequestId(), { email }));
  },

  async registerPushToken(token: string, { subscriptionId }: PushSubscription): Promise<void> {
    await ask('POST', 'registerPushToken', headersOf(token), { subscriptionId, deviceType: 'android' });
  },

  async deletePushToken(token: string, { subscriptionId }: PushSubscription): Promise<void> {
    await ask('DELETE', 'deletePushToken', headersOf(token), { subscriptionId });
  },
};
