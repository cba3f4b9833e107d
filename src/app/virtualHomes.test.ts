import { afterAll, expect, it } from 'vitest';
import { findFaultsInRandomHome, logTotals } from './testing/randomHome/simulateHome';

/*
 * Three users change their home at random, each on a phone of their own, while all kinds of things go wrong
 * (`testing/randomHome/troubles.ts`). Each seed gives another story. To try more of them, run each range in a process of
 * its own:
 *   SEEDS=1-500 TROUBLES=slowSaves,deadChannels npx vitest run --project app src/app/virtualHomes.test.ts
 */
const { SEEDS = '1-8', TROUBLES } = process.env;
const usualTroubles = [
  'slowSaves',
  'lateResponses',
  'refusedSaves',
  'lostResponses',
  'deadChannels',
  'repeatedEvents',
  'closedApps',
  'missingLists',
  'wrongClocks',
  'unorderedRequests',
];

it.each(listSeeds())(
  'the cloud and all phones end up with the latest change of everything (seed %i)',
  async (seed) => {
    const troubles = TROUBLES?.split(',') ?? usualTroubles;

    // Faults are outdated values, differences between the phones, and requests that never stop.
    const faults = await findFaultsInRandomHome({ seed, troubles, changes: 14 });

    expect(faults).toEqual([]);
  },
  600_000,
);

afterAll(() => {
  if (process.env.SEEDS) logTotals();
});

function listSeeds(): number[] {
  const [first, last = first] = SEEDS.split('-').map(Number) as [number, number?];
  return Array.from({ length: last - first + 1 }, (_, index) => first + index);
}
