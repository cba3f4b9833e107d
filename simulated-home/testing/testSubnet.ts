import { randomInt } from 'node:crypto';

/** The number of the test worker, which differs between test files that run at the same time. */
const worker = Number(process.env.VITEST_POOL_ID ?? 0) % 10;
let next = randomInt(250);

/**
 * Returns the first three numbers of loopback addresses that no other test of this run uses. Other runs on this machine
 * are unlikely to use them.
 */
export function testSubnet(): string {
  next = (next + 1) % 250;
  return `127.${50 + 15 * worker + randomInt(15)}.${next}`;
}
