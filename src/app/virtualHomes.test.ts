import { afterAll, expect, it, onTestFailed } from 'vitest';
import { playHome } from './testing/virtualHome/playHome';

/*
 * Others by hand, each range in a process of its own; what happened in a home that went wrong is told with it:
 *   SEEDS=1-500 TROUBLE=slow,refuse npx vitest run --project unit src/app/virtualHomes.test.ts
 */
const { SEEDS = '1-6', TROUBLE = '' } = process.env;
const [first, last = first] = SEEDS.split('-').map(Number) as [number, number?];
const seeds = Array.from({ length: last - first + 1 }, (_, index) => first + index);
const counts = { requests: 0, flickers: 0 };

it.each(seeds)(
  'what three people do to their home at once is right on every phone (seed %i)',
  async (seed) => {
    const { faults, log, requests, flickers } = await playHome(seed, TROUBLE.split(',').filter(Boolean));
    counts.requests += requests;
    counts.flickers += flickers.length;
    onTestFailed(() => console.log([...log, ...flickers].join('\n')));
    expect(faults).toEqual([]);
  },
);

afterAll(() => {
  if (process.env.SEEDS) console.log(counts);
});
