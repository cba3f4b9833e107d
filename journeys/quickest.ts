/**
 * The shortest of several runs: whatever else the machine does slows some of them, a slow app slows
 * all. One within the limit is enough.
 */
export async function quickest(limit: number, measure: () => Promise<number>): Promise<number> {
  let shortest = Number.POSITIVE_INFINITY;
  for (let run = 0; run < 8 && shortest >= limit; run++) shortest = Math.min(shortest, await measure());
  return shortest;
}
