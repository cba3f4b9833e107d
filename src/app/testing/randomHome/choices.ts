import { createRandom } from '#/core/testing/createRandom';

/** Makes the random choices for one step of a simulated home. The same numbers always give the same choices. */
export function createChoices(seed: number, step = 0, part = 0) {
  const random = createRandom(1 + ((104_729 * (100 * seed + step) + 7919 * part) % 2_147_483_646));
  let count = 0;
  return {
    chance: (share: number): boolean => random() < share,
    between: (least: number, most: number): number => least + (most - least) * random(),
    pick: <T>(list: readonly T[]): T => list[Math.floor(random() * list.length)]!,
    /** Returns a name that nothing else has. */
    uniqueName: (): string => `${step}.${++count} new`,
    /** Returns a number from 1 to 99 that wasn't used recently. */
    number: (): number => 1 + ((6 * step + ++count) % 99),
  };
}

export type Choices = ReturnType<typeof createChoices>;
