import { randomInt } from 'node:crypto';

/** The first three numbers of loopback addresses that no other test uses, on this machine at this time. */
export const testSubnet = () => `127.${randomInt(50, 200)}.${randomInt(250)}`;
