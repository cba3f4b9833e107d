/*
 * Lets an app check a filter's code, assign the filter to a purifier and see the progress in the
 * loyalty programme. The check changes nothing, and `bindFilter` repeats it before it assigns the
 * filter.
 */
import { z } from 'zod';
import type { Route } from '../../server/httpRouter.ts';
import { forAccount } from '../accounts/accounts.ts';
import type { Cloud } from '../cloud.ts';
import { parseBody } from '../parseBody.ts';
import { bindFilter, filterUsage, isFreeFilter } from './filters.ts';

/**
 * Both must be strings. The code's format is checked in `bindFilter`, which refuses a bad one with
 * 409.
 */
const Binding = z.object({ key: z.string(), localDeviceId: z.string() });

export const filterRoutes: readonly Route<Cloud>[] = [
  {
    method: 'POST',
    path: '/c/:key',
    handle: forAccount(({ params }, { cloud, account }) => ({
      json: { success: isFreeFilter(cloud, account, params.key!) },
    })),
  },
  {
    method: 'POST',
    path: '/qr-code-devices',
    handle: forAccount(({ body }, { cloud, account }) => {
      const { key, localDeviceId } = parseBody(Binding, body);
      return { json: bindFilter(cloud, account, key, localDeviceId) };
    }),
  },
  {
    method: 'GET',
    path: '/qr-code-devices/filter-usage',
    handle: forAccount((_request, { cloud, account }) => ({ json: filterUsage(cloud, account) })),
  },
];
