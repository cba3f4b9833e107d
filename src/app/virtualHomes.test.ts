import { afterAll, expect, it } from 'vitest';
import { type Script, shrink, simulateHome } from './testing/virtualHome/simulateHome';

/*
 * Simulates whole homes in virtual time, in which three users do random things. What goes wrong in the meantime is
 * described in `troubles.ts`. To try other seeds, run each range in a process of its own:
 *   SEEDS=1-500 TROUBLE=slow,refuse npx vitest run --project unit src/app/virtualHomes.test.ts
 */
const { SEEDS = '1-8', TROUBLE = 'slow,late,refuse,lost,dead,twice,away,sparse,clocks,uneven' } = process.env;
const [firstSeed, lastSeed = firstSeed] = SEEDS.split('-').map(Number) as [number, number?];
const seeds = Array.from({ length: lastSeed - firstSeed + 1 }, (_, index) => firstSeed + index);
const troubles = TROUBLE.split(',').filter(Boolean);
/** In each step, one user does something. */
const steps = Array.from({ length: 14 }, (_, index) => index);

const totals = { requests: 0, flickers: 0 };
afterAll(() => {
  if (process.env.SEEDS) console.log(totals);
});

it.each(seeds)(
  'phones agree on what three users do to their home at the same time (seed %i)',
  async (seed) => {
    const script: Script = { seed, troubles, steps };

    const { faults, requests, flickers } = await simulateHome(script);

    totals.requests += requests;
    totals.flickers += flickers.length;
    if (faults.length > 0) await logSmallestFailure(script);
    expect(faults).toEqual([]);
  },
  600_000,
);

/** Logs the smallest part of a failing script that still fails, and what happened in it. */
async function logSmallestFailure(script: Script): Promise<void> {
  const smallest = await shrink(script);
  const { faults, flickers, log } = await simulateHome(smallest);
  console.log([JSON.stringify(smallest), ...faults, ...flickers, ...log].join('\n'));
}
