import { relative } from 'node:path';
import { expect, onTestFailed } from 'vitest';
import { createRandom } from '#/communication/managers/testing/createRandom';

/** Decides what happens in tests with random steps. */
const SEED = Number(process.env.SEED ?? 35);

/** Returns a generator of random numbers. The seed is multiplied, because similar seeds begin with similar numbers. */
export const createRandomFromSeed = (factor = 7919): (() => number) => createRandom(factor * SEED);

/** If the current test fails, prints its steps, and how to repeat them. */
export function printStepsOfFailedTest(getSteps: () => readonly string[]): void {
  const path = relative(process.cwd(), expect.getState().testPath ?? '');
  onTestFailed(() =>
    console.log(`${getSteps().join('\n')}

To repeat these steps, run:

  SEED=${SEED} npx vitest --project unit ${path}

If the test passes this time, the fault depends on the timing, which differs in each run. Then write the steps as a test
with virtual time, as in incompleteResponses.test.ts.`),
  );
}
