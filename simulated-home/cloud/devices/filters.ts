import { HttpError } from '../../server/httpRouter.ts';
import type { Cloud } from '../cloud.ts';
import type { Account } from '../cloudData.ts';

const DAY = 86_400_000;
const FILTER_LIFE = 180 * DAY;
/** The loyalty programme: eight filters earn a new purifier, six years after the first. */
const PROGRAMME = { target: 8, length: 2192 * DAY };

/** The code on a filter: its article number, a hyphen and a number of its own, such as "F10001-7K2M". */
const articleOf = (key: string): string | undefined => /^(F\d{5})-[0-9A-Z]{4,}$/.exec(key)?.[1];

const find = ({ data }: Cloud, key: string) => data.value.filters.find((filter) => filter.key === key);

/** Whether this is a filter's code, and nobody else uses the filter. */
export function isFreeFilter(cloud: Cloud, account: Account, key: string): boolean {
  const owner = find(cloud, key)?.accountId ?? account.id;
  return articleOf(key) !== undefined && owner === account.id;
}

/** Puts a filter into a purifier; the answer is what the app keeps with the device. */
export function bindFilter(cloud: Cloud, account: Account, key: string, localDeviceId: string) {
  if (!isFreeFilter(cloud, account, key)) throw new HttpError(409, 'The filter is unknown or in use');
  // Scanned again, a filter does not grow younger.
  const known = find(cloud, key);
  const filter = known ?? { key, localDeviceId, accountId: account.id, boundAt: cloud.now() };
  cloud.data.change(({ filters }) => {
    filter.localDeviceId = localDeviceId;
    if (!known) filters.push(filter);
  });
  const validUntil = new Date(filter.boundAt + FILTER_LIFE).toISOString();
  return { key, localDeviceId, modelNo: articleOf(key), validUntil };
}

/** How far the account is in the loyalty programme. */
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
