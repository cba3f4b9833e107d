import { z } from 'zod';
import { HttpError, type Route } from '../../httpRouter.ts';
import { forAccount } from '../accounts/accounts.ts';
import type { BoundFilter } from '../cloudData.ts';
import { parseBody } from '../parseBody.ts';
import type { Cloud } from '../startCloud.ts';

const DAY = 86_400_000;
const FILTER_LIFE = 180 * DAY;
/** The loyalty programme: eight filters within six years earn a new purifier. */
const PROGRAMME = { target: 8, length: 2192 * DAY };

/** The code on a filter: its article number, a hyphen and a number of its own, such as "F10001-7K2M". */
const articleOf = (key: string): string | undefined => /^(F\d{5})-[0-9A-Z]{4,}$/.exec(key)?.[1];

const findFilter = ({ data }: Cloud, key: string) => data.value.filters.find((filter) => filter.key === key);

const describe = ({ key, localDeviceId, boundAt }: BoundFilter) => ({
  key,
  localDeviceId,
  modelNo: articleOf(key),
  validUntil: new Date(boundAt + FILTER_LIFE).toISOString(),
});

export const filterRoutes: readonly Route<Cloud>[] = [
  {
    method: 'POST',
    path: '/c/:key',
    // A filter that somebody else uses is not a new one.
    handle: forAccount(({ params }, { cloud, account }) => {
      const owner = findFilter(cloud, params.key!)?.accountId ?? account.id;
      return { json: { success: articleOf(params.key!) !== undefined && owner === account.id } };
    }),
  },
  {
    method: 'POST',
    path: '/qr-code-devices',
    handle: forAccount(({ body }, { cloud, account }) => {
      const wish = parseBody(z.object({ key: z.string(), localDeviceId: z.string() }), body);
      if (!articleOf(wish.key)) throw new HttpError(404, 'Unknown filter');
      const known = findFilter(cloud, wish.key);
      if (known && known.accountId !== account.id) throw new HttpError(409, 'The filter is in use');
      // Scanned again, a filter does not grow younger.
      const filter = known ?? { ...wish, accountId: account.id, boundAt: cloud.now() };
      cloud.data.change(({ filters }) => {
        filter.localDeviceId = wish.localDeviceId;
        if (!known) filters.push(filter);
      });
      return { json: describe(filter) };
    }),
  },
  {
    method: 'GET',
    path: '/qr-code-devices/filter-usage',
    handle: forAccount((_request, { cloud, account }) => {
      const bound = cloud.data.value.filters.filter(({ accountId }) => accountId === account.id);
      const { target, length } = PROGRAMME;
      if (bound.length === 0) return { json: { count: 0, target, status: 'Collecting' } };
      const maturity = Math.min(...bound.map(({ boundAt }) => boundAt)) + length;
      const isEligible = bound.length >= target && cloud.now() >= maturity;
      return {
        json: {
          count: bound.length,
          target,
          maturityDate: new Date(maturity).toISOString(),
          status: isEligible ? 'Eligible' : 'Collecting',
        },
      };
    }),
  },
];
