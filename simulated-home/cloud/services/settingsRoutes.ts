import type { Route } from '../../server/httpRouter.ts';
import { forAccount, forReader } from '../accounts/accounts.ts';
import type { Cloud } from '../cloud.ts';
import { parseBody } from '../parseBody.ts';
import { mergeSettings, SettingsChange } from './settings.ts';

export const settingsRoutes: readonly Route<Cloud>[] = [
  {
    method: 'GET',
    path: '/settings',
    handle: forReader((_request, { account }) => ({ json: account.settings })),
  },
  {
    method: 'POST',
    path: '/settings',
    handle: forAccount(({ body }, { cloud, account }) => {
      mergeSettings(cloud, account, parseBody(SettingsChange, body));
      return { json: { success: true } };
    }),
  },
];
