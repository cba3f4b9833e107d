import { beforeEach, expect, it } from 'vitest';
import { MINUTE, passTime } from './testing/virtualHome/virtualTime';
import {
  alice,
  cloud,
  expectInCloud,
  letPhonesSync,
  startSharedHome,
} from './testing/virtualHome/virtualUsers';

/*
 * Phones also save the time of each change. If the cloud refuses these times, phones leave them out for ten minutes.
 *
 * Alice's home has 'Room 1', 'Room 2' and 'Room 3'.
 */
beforeEach(startSharedHome);

const getTimesInCloud = () => cloud.shared.settings.configuration.times;

beforeEach(async () => {
  cloud.refusesTimes = true;
  alice.closeChannel(); // Otherwise, her phone would also send the times on this live channel.
  alice.renameRoom('Room 1', 'Hall');
  await letPhonesSync();
});

it('a change is saved without its time', () => {
  expectInCloud({ rooms: ['Hall', 'Room 2', 'Room 3'] });
  expect(getTimesInCloud()).toBeUndefined();
});

it('a phone saves times again with its first change after ten minutes', async () => {
  cloud.refusesTimes = false;
  alice.renameRoom('Room 2', 'Bath');
  await letPhonesSync();
  expect(getTimesInCloud()).toBeUndefined(); // too early

  await passTime(10 * MINUTE);
  alice.renameRoom('Room 3', 'Attic');
  await letPhonesSync();

  expect(getTimesInCloud()).toHaveProperty('rooms');
});
