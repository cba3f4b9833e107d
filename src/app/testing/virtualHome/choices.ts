import { createRandom } from '#/communication/managers/testing/createRandom';

/** What happens by chance, the same again for the same seed. */
export function createChoices(seed: number) {
  const random = createRandom(seed);
  let count = 0;
  return {
    chance: (share: number): boolean => random() < share,
    between: (least: number, most: number): number => least + (most - least) * random(),
    pick: <T>(list: readonly T[]): T | undefined => list[Math.floor(random() * list.length)],
    /** A text that nothing else has. */
    fresh: (): string => `${++count} new`,
    /** A number that nothing else has. */
    number: (): number => ++count,
  };
}

export type Choices = ReturnType<typeof createChoices>;
