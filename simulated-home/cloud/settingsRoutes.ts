/*
 * Lets an app read the settings of the account that forAccount passes to the handler.
 */
import type { Route } from '../httpRouter.ts';
import { forAccount } from './accounts.ts';
import type { Cloud } from './startCloud.ts';

export const settingsRoutes: readonly Route<Cloud>[] = [
  {
    method: 'GET',
    path: '/settings',
    handle: forAccount((_request, { account }) => ({ json: account.settings })),
  },
];
