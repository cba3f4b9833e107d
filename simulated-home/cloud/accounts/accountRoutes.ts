import { z } from 'zod';
import { HttpError, type Route } from '../../server/httpRouter.ts';
import type { Cloud } from '../cloud.ts';
import type { Account } from '../cloudData.ts';
import { parseBody } from '../parseBody.ts';
import {
  changePassword,
  createAccount,
  findByEmail,
  forAccount,
  issueToken,
  Password,
  removeAccount,
} from './accounts.ts';
import { sendMail } from './mails.ts';
import { verifyPassword } from './passwords.ts';

const Credentials = z.object({ email: z.string(), password: z.string() });
const Registration = z.object({
  email: z.email({ pattern: z.regexes.rfc5322Email }),
  password: Password,
  firstName: z.string(),
  lastName: z.string(),
  locale: z.string().default('en'),
  acceptedTermsOfUseVersion: z.string(),
  acceptedDataPrivacyPolicyVersion: z.string(),
});
const ProfileChange = z.object({
  firstName: z.string().optional(),
  lastName: z.string().optional(),
  locale: z.string().min(1).optional(),
});
const PasswordChange = z.object({ oldPassword: z.string(), newPassword: Password });
const Address = z.object({ email: z.string() });
const Subscription = z.object({ subscriptionId: z.string(), deviceType: z.string().default('') });

/** Returns the fields of an account that are sent to the app. */
const profile = ({ id, smoId, email, firstName, lastName, locale, isConfirmedEmail }: Account) => ({
  id,
  accountId: id,
  smoId,
  email,
  firstName,
  lastName,
  locale,
  isConfirmedEmail,
});

const success = { json: { success: true } };

export const accountRoutes: readonly Route<Cloud>[] = [
  {
    method: 'POST',
    path: '/auth/login',
    async handle({ body }, cloud) {
      const { email, password } = parseBody(Credentials, body);
      const account = findByEmail(cloud.data.value, email);
      if (!account || !(await verifyPassword(password, account.password))) {
        throw new HttpError(401, 'Wrong e-mail address or password');
      }
      return { json: { accountToken: issueToken(cloud, account), user: profile(account) } };
    },
  },
  {
    method: 'POST',
    path: '/auth/register',
    async handle({ body }, cloud) {
      const { acceptedTermsOfUseVersion, acceptedDataPrivacyPolicyVersion, ...person } = parseBody(
        Registration,
        body,
      );
      const account = await createAccount(cloud.url, person);
      if (findByEmail(cloud.data.value, person.email)) {
        const message = 'This e-mail address already has an account';
        throw new HttpError(409, message, { statusCode: 409, message });
      }
      account.accepted = {
        termsOfUse: acceptedTermsOfUseVersion,
        dataPrivacyPolicy: acceptedDataPrivacyPolicyVersion,
      };
      cloud.data.change(({ accounts }) => accounts.push(account));
      sendMail(cloud, account, 'confirmation');
      return { status: 201, json: { accountToken: issueToken(cloud, account), user: profile(account) } };
    },
  },
  {
    method: 'GET',
    path: '/auth/profile',
    handle: forAccount((_request, { account }) => ({ json: profile(account) })),
  },
  {
    method: 'PUT',
    path: '/auth/profile',
    handle: forAccount(({ body }, { cloud, account }) => {
      const change = parseBody(ProfileChange, body);
      cloud.data.change(() => Object.assign(account, change));
      return { json: profile(account) };
    }),
  },
  {
    method: 'DELETE',
    path: '/auth/profile',
    handle: forAccount((_request, { cloud, account }) => {
      removeAccount(cloud, account);
      return success;
    }),
  },
  {
    method: 'POST',
    path: '/auth/changePassword',
    handle: forAccount(async ({ body }, { cloud, account }) => {
      const { oldPassword, newPassword } = parseBody(PasswordChange, body);
      if (!(await verifyPassword(oldPassword, account.password))) {
        const message = 'The old password is wrong';
        throw new HttpError(400, message, { statusCode: 400, code: 'incorrect_password', message });
      }
      await changePassword(cloud, account, newPassword);
      return success;
    }),
  },
  {
    method: 'POST',
    path: '/auth/requestConfirmationEmail',
    handle: forAccount((_request, { cloud, account }) => {
      if (!account.isConfirmedEmail) sendMail(cloud, account, 'confirmation');
      return success;
    }),
  },
  {
    method: 'POST',
    path: '/auth/requestPasswordReset',
    handle({ body }, cloud) {
      const account = findByEmail(cloud.data.value, parseBody(Address, body).email);
      if (account) sendMail(cloud, account, 'passwordReset');
      // The answer is the same for unknown addresses, so that nobody can find out who has an account.
      return success;
    },
  },
  {
    method: 'POST',
    path: '/auth/registerPushToken',
    handle: forAccount(({ body }, { cloud, account }) => {
      const { subscriptionId, deviceType } = parseBody(Subscription, body);
      cloud.data.change(() => {
        account.pushSubscriptions = { ...account.pushSubscriptions, [subscriptionId]: { deviceType } };
      });
      return success;
    }),
  },
  {
    method: 'DELETE',
    path: '/auth/deletePushToken',
    handle: forAccount(({ body }, { cloud, account }) => {
      const { subscriptionId } = parseBody(Subscription, body);
      cloud.data.change(() => {
        delete account.pushSubscriptions[subscriptionId];
      });
      return success;
    }),
  },
];
