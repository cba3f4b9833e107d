import { beforeEach, describe, expect, it } from 'vitest';
import { isRecord } from '#/core/isRecord';
import { mapEntries } from '#/core/mapEntries';
import { interceptRequests } from './testing/virtualHome/interceptRequests';
import { DAY, MINUTE, passTime, SECOND, untilDone } from './testing/virtualHome/virtualTime';
import {
  alice,
  bob,
  carol,
  cloud,
  expectInCloud,
  expectInTheEnd,
  letPhonesSync,
  startSharedHome,
  watchRequests,
} from './testing/virtualHome/virtualUsers';

/*
 * Phones save each change with its time, such as 1767225600000.125, and the latest change wins. This must also work if
 * the cloud rounds or refuses these times, and after a phone's clock was wrong.
 */
beforeEach(() => startSharedHome());

// If the cloud returns 1767225600000 for the time above, a phone could think that the cloud lacks the latest change, and
// save it again and again.
describe('if the cloud rounds times, phones don’t keep saving', () => {
  it.each([13, 14, 15])('a new routine (times with %i digits)', async (digits) => {
    letCloudRoundTimes((time) => Number(time.toPrecision(digits)));

    alice.addRoutine('Party');

    await expectRequestsToEnd();
    await expectInTheEnd({ routines: ['Routine 1', 'Routine 2', 'Routine 3', 'Party'] });
  });

  it('a new name of a lamp', async () => {
    letCloudRoundTimes(Math.floor);

    alice.renameDevice('Lamp 1', 'Desk lamp');

    await expectRequestsToEnd();
    await expectInTheEnd({ devices: ['Desk lamp', 'Lamp 2', 'Lamp 3'] });
  });

  it('a new name of an automation', async () => {
    letCloudRoundTimes(Math.floor);

    await untilDone(alice.changeAutomation('Automation 1', { name: 'Evening' }));

    await expectRequestsToEnd();
    await expectInTheEnd({ automations: ['Evening', 'Automation 2', 'Automation 3'] });
  });
});

it('a phone does not save an automation again and again if the cloud returns its name in capitals', async () => {
  cloud.rewrite = ({ settings: { automations } }) => {
    for (const automation of automations) automation.name = automation.name?.toUpperCase();
  };

  await untilDone(alice.changeAutomation('Automation 1', { name: 'Evening' }));
  for (const user of [alice, bob, carol]) user.readAgain();

  await expectRequestsToEnd();
  expectInCloud({ automations: ['EVENING', 'AUTOMATION 2', 'AUTOMATION 3'] });
  const inAnyCase = expect.stringMatching(/^evening$/i); // Phones may show the name as Alice has typed it.
  for (const user of [alice, bob, carol])
    expect(user.automations()).toEqual([inAnyCase, 'AUTOMATION 2', 'AUTOMATION 3']);
});

// Phones recognise a removed room by the time of its creation.
it('a removed room disappears from a phone that was away, even if the cloud rounds times', async () => {
  letCloudRoundTimes(Math.round);
  bob.addRoom('Attic');
  await letPhonesSync();
  alice.closeApp();
  bob.removeRoom('Attic');
  await letPhonesSync();

  await alice.reopenApp();

  await expectInTheEnd({ rooms: ['Room 1', 'Room 2', 'Room 3'] });
});

describe('if the cloud refuses the times,', () => {
  let acceptTimes: () => void;
  const getTimesInCloud = () => cloud.storedAccount.settings.configuration.times;

  beforeEach(async () => {
    acceptTimes = interceptRequests(cloud, async ({ url, body, proceed, respond }) =>
      url.endsWith('/settings') && String(body).includes('"times"') ? respond({ status: 400 }) : proceed(),
    );
    alice.closeChannel(); // Otherwise, her phone would also send the times on this live channel.
    alice.renameRoom('Room 1', 'Hall');
    await letPhonesSync();
  });

  it('a change is saved without its time', () => {
    expectInCloud({ rooms: ['Hall', 'Room 2', 'Room 3'] });
    expect(getTimesInCloud()).toBeUndefined();
  });

  it('a phone saves times again with its first change after ten minutes', async () => {
    acceptTimes();
    alice.renameRoom('Room 2', 'Bath');
    await letPhonesSync();
    expect(getTimesInCloud()).toBeUndefined(); // too early

    await passTime(10 * MINUTE);
    alice.renameRoom('Room 3', 'Attic');
    await letPhonesSync();

    expect(getTimesInCloud()).toHaveProperty('rooms');
  });
});

it.each([
  '2097-12-31T00:00:00.000Z',
  '2099-12-31T23:59:59.999Z', // Phones ignore times from 2099 on.
])('a new name wins over an old one that is dated %s', async (time) => {
  const times = { rooms: { 'Room 2': { parts: { name: Date.parse(time) } } } };
  cloud.storedAccount.settings.configuration.times = times;
  alice.readAgain();
  await letPhonesSync();

  alice.blockSaves();
  alice.renameRoom('Room 2', 'Bath');
  alice.closeApp();
  await alice.reopenApp(); // Her phone reads the old name from the cloud.
  alice.allowSaves();

  await expectInTheEnd({ rooms: ['Room 1', 'Bath', 'Room 3'] });
});

it('the latest name wins, even after Carol’s clock was a month ahead', async () => {
  carol.setClockAhead(30 * DAY);
  await letPhonesSync();
  carol.renameRoom('Room 1', 'Hall');
  await letPhonesSync();
  carol.setClockAhead(0);

  alice.blockSaves();
  bob.blockSaves();
  alice.renameRoom('Room 2', 'Bath');
  alice.renameRoom('Bath', 'Sauna'); // With wrong times, two changes would win over a single later one.
  await passTime(5 * SECOND);
  bob.renameRoom('Room 2', 'Attic');
  alice.allowSaves();
  bob.allowSaves();

  await expectInTheEnd({ rooms: ['Hall', 'Attic', 'Room 3'] });
});

/** Makes the cloud round the times of changes before it stores them. */
function letCloudRoundTimes(round: (time: number) => number): void {
  const roundAll = (value: unknown): unknown => {
    if (typeof value === 'number') return round(value);
    return isRecord(value) ? mapEntries(value, roundAll) : value;
  };
  cloud.rewrite = ({ settings: { configuration } }) => {
    Object.assign(configuration, roundAll(configuration)); // the times are in the configuration
  };
}

/**
 * Expects that phones send no requests any more after five minutes. A lamp reports its state to Alice's phone all the
 * time, which must cause no requests either.
 */
async function expectRequestsToEnd(): Promise<void> {
  setInterval(() => alice.receiveReport('Lamp 1'), 5 * SECOND);
  await passTime(5 * MINUTE);
  expect(await watchRequests(10 * MINUTE)).toEqual([]);
}
