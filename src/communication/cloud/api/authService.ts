import { z } from 'zod';
import type { AccountState, UserProfile } from '#/core/account/accountSlice';
import { isRecord } from '#/core/isRecord';
import { maybe } from '#/core/maybe';
import type { JsonRequest } from '#/core/requests/request';
import { id } from '#/devices/recordReader';
import { connectionTimeouts } from '../../connectionTimeouts';
import { readSuccess, type SuccessAnswer } from './cloudAnswers';
import { sendToCloud } from './requestFromCloud';
import { createAnonymousHeaders, createHeaders, createRequestId } from './requestHeaders';

const loginSchema = z.looseObject({ accountToken: z.string().min(1) });
type LoginAnswer = z.infer<typeof loginSchema>;

const profileFields = {
  id: maybe(id),
  firstName: maybe(z.string()),
  lastName: maybe(z.string()),
  email: maybe(z.string()),
  locale: maybe(z.string()),
  smoId: maybe(z.union([z.string(), z.number()])),
};

/**
 * The profile in the cloud's answer, which is merged into the stored one. Missing and invalid fields are removed,
 * because undefined would overwrite the stored values.
 */
const profileSchema = z
  .looseObject({ ...profileFields, isConfirmedEmail: maybe(z.boolean()) })
  .transform((profile): Partial<UserProfile> => {
    const named = Object.entries(profile).filter(([, value]) => value !== undefined);
    return Object.fromEntries(named);
  });

/** The answer to a registration, which replaces the whole account record. */
const accountSchema: z.ZodType<AccountState> = z.looseObject({
  accountToken: z.string().min(1),
  user: profileSchema.transform((user) => ({ isConfirmedEmail: false, ...user })),
  terms: z.boolean().catch(false),
  isLoading: z.boolean().catch(false),
});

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

export interface PushSubscription {
  subscriptionId: string;
}

async function ask(
  method: JsonRequest['method'],
  path: string,
  headers: Record<string, string>,
  body?: unknown,
): Promise<unknown> {
  const request = { method, path: `/auth/${path}`, headers, body, timeout: connectionTimeouts.login };
  return (await sendToCloud(request)).data;
}

const headersOf = (token: string) => (token ? createHeaders(token) : createAnonymousHeaders());

export const authService = {
  async login(credentials: Credentials): Promise<LoginAnswer> {
    return loginSchema.parse(await ask('POST', 'login', createAnonymousHeaders(), credentials));
  },

  async register(data: Registration): Promise<AccountState> {
    return accountSchema.parse(await ask('POST', 'register', createAnonymousHeaders(data.locale), data));
  },

  async profile(token: string): Promise<Partial<UserProfile>> {
    return profileSchema.parse(await ask('GET', 'profile', headersOf(token)));
  },

  async updateProfile(
    token: string,
    { firstName, lastName, locale }: ProfileFields,
  ): Promise<Partial<UserProfile>> {
    const body = { firstName, lastName, ...(locale && { locale }) };
    const answer = await ask('PUT', 'profile', headersOf(token), body);
    return profileSchema.parse({ ...body, ...(isRecord(answer) && answer) });
  },

  async remove(token: string): Promise<void> {
    const { success } = readSuccess(await ask('DELETE', 'profile', headersOf(token)));
    if (success === false) throw new Error('The cloud did not delete the account');
  },

  async changePassword(token: string, oldPassword: string, newPassword: string): Promise<SuccessAnswer> {
    const body = { oldPassword, newPassword };
    return readSuccess(await ask('POST', 'changePassword', headersOf(token), body));
  },

  confirmationEmail: (token: string): Promise<unknown> =>
    ask('POST', 'requestConfirmationEmail', headersOf(token)),

  async requestPasswordReset(email: string): Promise<SuccessAnswer> {
    return readSuccess(await ask('POST', 'requestPasswordReset', createRequestId(), { email }));
  },

  async registerPushToken(token: string, { subscriptionId }: PushSubscription): Promise<void> {
    await ask('POST', 'registerPushToken', headersOf(token), { subscriptionId, deviceType: 'android' });
  },

  async deletePushToken(token: string, { subscriptionId }: PushSubscription): Promise<void> {
    await ask('DELETE', 'deletePushToken', headersOf(token), { subscriptionId });
  },
};
