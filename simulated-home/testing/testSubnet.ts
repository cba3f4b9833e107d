import { randomInt } from 'node:crypto';

/** Test files that run at the same time have different ones. */
const worker = Number(process.env.VITEST_POOL_ID ?? 0) % 10;
let next = randomInt(250);

/** The first three numbers of loopback addresses that no other test of this run uses, and hardly one of another run. */
export function testSubnet(): string {
  next = (next + 1) % 250;
  return `127.${50 + 15 * worker + randomInt(15)}.${next}`;
}
