/** Returns a generator of repeatable random numbers from 0 to 1. */
export const createRandom = (seed: number) => () => {
  seed = (seed * 48_271) % 2_147_483_647;
  return seed / 2_147_483_647;
};
