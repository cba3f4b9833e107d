import { HttpError } from '../../server/httpRouter.ts';
import type { Cloud } from '../cloud.ts';
import type { Account } from '../cloudData.ts';

const DAY = 86_400_000;
const FILTER_LIFETIME_MS = 180 * DAY;
/** The loyalty programme: users who register eight filters get a new purifier six years after their first filter. */
const PROGRAMME = { target: 8, length: 2192 * DAY };

/** Returns the article number from a filter's code, such as "F10001" from "F10001-7K2M". */
const articleOf = (key: string): string | undefined => /^(F\d{5})-[0-9A-Z]{4,}$/.exec(key)?.[1];

const find = ({ data }: Cloud, key: string) => data.value.filters.find((filter) => filter.key === key);

/** Whether the code is valid and no other account uses the filter. */
export function isFreeFilter(cloud: Cloud, account: Account, key: string): boolean {
  const owner = find(cloud, key)?.accountId ?? account.id;
  return articleOf(key) !== undefined && owner === account.id;
}

/** Assigns a filter to a purifier. Returns the data that the app stores with the device. */
export function bindFilter(cloud: Cloud, account: Account, key: string, localDeviceId: string) {
  if (!isFreeFilter(cloud, account, key)) throw new HttpError(409, 'The filter is unknown or in use');
  // Scanning a filter again doesn't extend its life.
  const known = find(cloud, key);
  const filter = known ?? { key, localDeviceId, accountId: account.id, boundAt: cloud.now() };
  cloud.data.change(({ filters }) => {
    filter.localDeviceId = localDeviceId;
    if (!known) filters.push(filter);
  });
  const validUntil = new Date(filter.boundAt + FILTER_LIFETIME_MS).toISOString();
  return { key, localDeviceId, modelNo: articleOf(key), validUntil };
}

/** Returns the account's progress in the loyalty programme. */
export function filterUsage({ data, now }: Cloud, account: Account) {
  const bound = data.value.filters.filter(({ accountId }) => accountId === account.id);
  const { target, length } = PROGRAMME;
  if (bound.length === 0) return { count: 0, target, status: 'Collecting' };
  const maturity = Math.min(...bound.map(({ boundAt }) => boundAt)) + length;
  return {
    count: bound.length,
    target,
    maturityDate: new Date(maturity).toISOString(),
    status: bound.length >= target && now() >= maturity ? 'Eligible' : 'Collecting',
  };
}
