import { afterAll, expect, it } from 'vitest';
import { type Script, shrink, simulateHome } from './testing/virtualHome/simulateHome';

/*
 * Simulates whole homes in virtual time. If a home ends up wrong, the smallest script that still fails is logged. To
 * try other seeds, run each range in a process of its own:
 *   SEEDS=1-500 TROUBLE=slow,refuse npx vitest run --project unit src/app/virtualHomes.test.ts
 */
const { SEEDS = '1-8', TROUBLE = 'slow,late,refuse,lost,dead,twice,away,sparse,clocks,uneven' } = process.env;
const [first, last = first] = SEEDS.split('-').map(Number) as [number, number?];
const seeds = Array.from({ length: last - first + 1 }, (_, index) => first + index);
const counts = { requests: 0, flickers: 0 };

it.each(seeds)(
  'phones agree on what three people do to their home at the same time (seed %i)',
  async (seed) => {
    const steps = Array.from({ length: 14 }, (_, index) => index);
    const script: Script = { seed, troubles: TROUBLE.split(',').filter(Boolean), steps };
    const { faults, requests, flickers } = await simulateHome(script);
    counts.requests += requests;
    counts.flickers += flickers.length;
    if (faults.length > 0) {
      const smallest = await shrink(script);
      const { log, ...result } = await simulateHome(smallest);
      console.log([JSON.stringify(smallest), ...result.faults, ...result.flickers, ...log].join('\n'));
    }
    expect(faults).toEqual([]);
  },
  600_000,
);

afterAll(() => {
  if (process.env.SEEDS) console.log(counts);
});
