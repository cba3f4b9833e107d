import { beforeEach, describe, expect, it } from 'vitest';
import type { SettingsDocument } from '../../simulated-home/cloud/cloudData';
import { changeResponses, interceptRequests, withEmptyLists } from './testing/virtualHome/interceptRequests';
import { passTime, SECOND } from './testing/virtualHome/virtualTime';
import {
  alice,
  cloud,
  expectInCloud,
  letPhonesSync,
  saveFirstTimes,
  startSharedHome,
} from './testing/virtualHome/virtualUsers';

/*
 * A phone reads a home that it can't understand completely, for example because another phone has a newer app. After any
 * change, it saves the whole home. Everything that the user hasn't changed must then stay as it is in the cloud.
 *
 * Alice shares a home with three rooms, 'Room 1' to 'Room 3', and three lamps, 'Lamp 1' to 'Lamp 3'.
 */

const routineOfNewerApp = { id: 250, name: 'Dusk', isEnabled: 'at weekends', tasks: 'dim' };

beforeEach(async () => {
  const endHome = await startSharedHome();
  await saveFirstTimes();
  cloud.storedAccount.settings.routines.push(routineOfNewerApp);
  alice.openChannel(); // Her phone then reads the home again, with this routine.
  await letPhonesSync();
  return endHome;
});

describe('no data is lost if a phone saves changes while it gets', () => {
  it.each<[string, (home: SettingsDocument) => unknown]>([
    ['an empty object', () => ({})],
    ['null', () => null],
    ['an error with status 200', () => ({ message: 'Too many requests' })],
    ['two empty lists', () => ({ routines: [], timers: [] })],
    ['only empty lists', withEmptyLists],
    ['fields of the wrong types', () => ({ devices: null, rooms: 'later', deviceGroups: { a: 1 } })],
    ['no lamps and rooms', (home) => ({ ...home, devices: [], rooms: [] })],
    [
      'lamps without their secret keys',
      (home) => ({
        ...home,
        devices: home.devices.map((lamp) => ({ ...lamp, aesKey: null, accessToken: null })),
      }),
    ],
  ])('%s instead of the home', async (_, change) => {
    await expectNothingIsLost(() => changeResponses(cloud, '/settings', change));
  });

  it('the login page of a hotel’s Wi-Fi instead of all responses', async () => {
    await expectNothingIsLost(() =>
      interceptRequests(cloud, async ({ respond }) => respond({ content: '<h1>Welcome to our hotel</h1>' })),
    );
  });

  async function expectNothingIsLost(changeTheResponses: () => () => void): Promise<void> {
    const { devices, routines } = structuredClone(cloud.storedAccount.settings);

    const restoreResponses = changeTheResponses();
    alice.openChannel(); // Her phone then reads the home again.
    await passTime(SECOND);
    alice.addRoom('Attic');
    alice.moveToRoom('Lamp 1', 'Room 2');
    await passTime(10 * SECOND);
    restoreResponses();
    await letPhonesSync();

    expectInCloud({
      rooms: [
        { name: 'Room 1', devices: [] },
        { name: 'Room 2', devices: ['Lamp 1', 'Lamp 2'] },
        { name: 'Room 3', devices: ['Lamp 3'] },
        'Attic',
      ],
    });
    expect(cloud.storedAccount.settings.devices).toEqual(devices);
    expect(cloud.storedAccount.settings.routines).toEqual(routines);
  }
});

/** Some fields of a lamp: as another phone has stored them, as Alice's phone shows them, and as it then saves them. */
interface UnusualLamp {
  stored: object;
  shown: object | undefined;
  saved: object;
}

it.each<[string, UnusualLamp]>([
  [
    'a field and a state that only newer apps know',
    {
      stored: { mood: ['calm'], updateState: 'PAUSED' },
      shown: { mood: ['calm'], updateState: 'PAUSED' },
      saved: { mood: ['calm'], updateState: 'PAUSED' },
    },
  ],
  [
    'a name in two languages',
    {
      stored: { name: { en: 'Lamp', de: 'Lampe' } },
      shown: { name: undefined },
      saved: { name: { en: 'Lamp', de: 'Lampe' } },
    },
  ],
  [
    'a filter that can’t be converted to text, which a screen would try',
    {
      stored: { filterInfo: { modelNo: { toString: 1 } } },
      shown: { filterInfo: undefined },
      saved: { filterInfo: { modelNo: { toString: 1 } } },
    },
  ],
  [
    'no product',
    { stored: { productId: undefined }, shown: { productId: '' }, saved: { productId: undefined } },
  ],
  [
    'null as its product',
    { stored: { productId: null }, shown: { productId: '' }, saved: { productId: '' } },
  ],
  [
    'an invalid product, which can’t be shown',
    {
      stored: { productId: { family: 'lamp' } },
      shown: undefined,
      saved: { productId: { family: 'lamp' } },
    },
  ],
  [
    'a number as its firmware version',
    { stored: { firmwareVersion: 3 }, shown: { firmwareVersion: '3' }, saved: { firmwareVersion: '3' } },
  ],
])('a lamp with %s loses nothing when a phone saves the home', async (_, { stored, shown, saved }) => {
  const lampBefore = alice.getState().devices['Lamp 1'];
  const [lampInCloud, ...otherLamps] = structuredClone(cloud.storedAccount.settings.devices);

  Object.assign(cloud.storedAccount.settings.devices[0]!, stored);
  alice.openChannel(); // Her phone then reads the home again.
  await passTime(SECOND);
  expect(alice.getState().devices['Lamp 1']).toEqual(shown && { ...lampBefore, ...shown });

  alice.renameRoom('Room 1', 'Hall');
  await letPhonesSync();

  expect(cloud.storedAccount.settings.rooms[0]).toMatchObject({ name: 'Hall' });
  expect(cloud.storedAccount.settings.devices).toEqual([{ ...lampInCloud, ...saved }, ...otherLamps]);
});
