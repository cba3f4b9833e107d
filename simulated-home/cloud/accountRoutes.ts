import { z } from 'zod';
import { HttpError, type Route } from '../httpRouter.ts';
import { findByEmail, forAccount, issueToken } from './accounts.ts';
import type { Account } from './cloudData.ts';
import { parseBody } from './parseBody.ts';
import { isPassword } from './passwords.ts';
import type { Cloud } from './startCloud.ts';

const Credentials = z.object({ email: z.string(), password: z.string() });

/** What the app may know of an account. */
const profile = ({ password: _password, settings: _settings, ...rest }: Account) => ({
  ...rest,
  accountId: rest.id,
});

export const accountRoutes: readonly Route<Cloud>[] = [
  {
    method: 'POST',
    path: '/auth/login',
    async handle({ body }, { data }) {
      const { email, password } = parseBody(Credentials, body);
      const account = findByEmail(data.value, email);
      if (!account || !(await isPassword(password, account.password))) {
        throw new HttpError(401, 'Wrong e-mail address or password');
      }
      return { json: { accountToken: issueToken(data, account.id), user: profile(account) } };
    },
  },
  {
    method: 'GET',
    path: '/auth/profile',
    handle: forAccount((_request, { account }) => ({ json: profile(account) })),
  },
];
