/*
 * Lets the cloud keep a complete home while phones receive damaged, partial or foreign responses,
 * and checks that nothing stored is lost when those phones save changes. Most tests follow one
 * path: replace the responses, let a phone read and edit, restore the responses, then compare what
 * the cloud holds. The last group covers lists that are missing, where the phone has to tell a
 * removed list from one that was merely not sent. Time is virtual, so minutes of waiting are
 * passed with passTime.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { mapEntries } from '#/core/mapEntries';
import { musicSyncActions } from '#/devices/effects/musicSyncSlice';
import type { SettingsDocument } from '../../simulated-home/cloud/cloudData';
import { interceptRequests } from './testing/virtualHome/interceptRequests';
import { MINUTE, passTime, SECOND } from './testing/virtualHome/virtualTime';
import {
  alice,
  bob,
  cloud,
  expectInCloud,
  expectInTheEnd,
  letPhonesSync,
  saveFirstTimes,
  startSharedHome,
  watchRequests,
} from './testing/virtualHome/virtualUsers';

// The cloud has stored the whole home, but returns only a part of it, or something else.
beforeEach(() => startSharedHome());

/** Changes the home in all responses, but not in the cloud. Returns a function that ends this. */
const changeHomeInResponses = (change: (home: SettingsDocument) => unknown): (() => void) =>
  interceptRequests(cloud, async ({ method, url, proceed, respond }) => {
    // The request goes to the cloud first, and only the answer to reading the settings is
    // replaced. Saves therefore still reach the cloud, and a phone that believed a damaged home
    // could really overwrite the stored one.
    const response = await proceed();
    if (method !== 'GET' || !url.endsWith('/settings')) return response;
    return respond({ json: change(JSON.parse(new TextDecoder().decode(response.body as Uint8Array))) });
  });

/** Returns the home with all its lists empty. */
const withEmptyLists = (home: SettingsDocument) =>
  mapEntries({ ...home }, (part) => (Array.isArray(part) ? [] : part));

it('a lamp keeps its new name if the cloud’s responses lack it for ten seconds', async () => {
  alice.renameDevice('Lamp 2', 'Desk lamp');
  // The new name has to be in the cloud before the responses change; otherwise the lamp would be
  // missing only because it wasn't saved yet.
  await letPhonesSync();

  const restoreResponses = changeHomeInResponses((settings) => ({
    ...settings,
    devices: settings.devices.filter(({ name }) => name !== 'Desk lamp'),
  }));
  alice.readAgain();
  await passTime(10 * SECOND);
  restoreResponses();

  await expectInTheEnd({ devices: ['Lamp 1', 'Desk lamp', 'Lamp 3'] });
});

describe('no data is lost if a phone saves changes while it gets', () => {
  beforeEach(async () => {
    await saveFirstTimes();
    // Text stands here where this app's own routines have other types. The phone has to carry such
    // a record through its saves unchanged.
    const routineOfNewerApp = { id: 250, name: 'Dusk', isEnabled: 'at weekends', tasks: 'dim' };
    cloud.storedAccount.settings.routines.push(routineOfNewerApp);
    alice.readAgain();
    await letPhonesSync();
  });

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
    await expectNothingIsLost(() => changeHomeInResponses(change));
  });

  it('the login page of a hotel’s Wi-Fi instead of all responses', async () => {
    // Nothing is passed on to the cloud here, so saves fail too. The phone has to keep its edits
    // and send them after the responses are restored.
    await expectNothingIsLost(() =>
      interceptRequests(cloud, async ({ respond }) => respond({ content: '<h1>Welcome to our hotel</h1>' })),
    );
  });

  // Takes a function rather than changed responses, so that the copy of the stored home is made
  // before anything is replaced.
  async function expectNothingIsLost(changeTheResponses: () => () => void): Promise<void> {
    const { devices, routines } = structuredClone(cloud.storedAccount.settings);

    const restoreResponses = changeTheResponses();
    alice.readAgain();
    // Gives the phone time to take in the bad response before it edits, so that the edits are made
    // on top of whatever it believed.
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
    // Compares whole records, so a lamp whose keys were overwritten with null would fail here.
    // Moving Lamp 1 changes only the rooms.
    expect(cloud.storedAccount.settings.devices).toEqual(devices);
    expect(cloud.storedAccount.settings.routines).toEqual(routines);
  }
});

// If the phone took the missing lists for empty and saved them, their records would be lost.
describe('a phone that has just logged in', () => {
  beforeEach(async () => {
    alice.renameRoom('Room 1', 'Hall'); // The cloud now has the time of a change, so the home can't be empty.
    await letPhonesSync();
    bob.logOut();
  });

  it.each([
    ['with empty lists', withEmptyLists],
    ['without most lists', ({ configuration }: SettingsDocument) => ({ devices: [], configuration })],
  ])('does not overwrite a home that the cloud returns %s', async (_, change) => {
    // Has to be in place before the login, so that already his first reading of the home is
    // incomplete.
    const restoreResponses = changeHomeInResponses(change);
    bob.logIn();
    bob.addRoom('Attic');
    await passTime(10 * SECOND); // After half a minute, his phone would believe the cloud.
    // The new room is still missing in the cloud: his phone holds its change back while the home
    // it was given is doubtful.
    expectInCloud({ rooms: ['Hall', 'Room 2', 'Room 3'], devices: ['Lamp 1', 'Lamp 2', 'Lamp 3'] });

    restoreResponses();

    await expectInTheEnd({
      rooms: ['Hall', 'Room 2', 'Room 3', 'Attic'],
      devices: ['Lamp 1', 'Lamp 2', 'Lamp 3'],
    });
  });

  it('does not overwrite the devices if the cloud returns only rooms', async () => {
    cloud.faults.add({ what: 'GET /settings', status: 200, body: { rooms: [] } });
    bob.logIn();
    bob.addRoom('Attic');
    await letPhonesSync();

    // The list of rooms was in the response, though empty, so it is believed and only the new room
    // remains. The list of devices was absent, which must not be read as empty.
    expectInCloud({ rooms: ['Attic'], devices: ['Lamp 1', 'Lamp 2', 'Lamp 3'] });
  });
});

describe('if the cloud leaves out lists,', () => {
  // Without names, only empty lists are left out; a name also drops that part when it has content.
  const leaveOut = (...without: string[]) =>
    alice.setConditions({ answerFormat: { isSparse: true, without } });

  // The cloud leaves out empty lists.
  it('a phone removes its groups, because another phone must have removed the last one', async () => {
    leaveOut();
    alice.closeChannel();
    for (const group of bob.groups()) bob.removeGroup(group);
    await letPhonesSync();
    // Proves that she still has the groups while her channel is closed, so their later removal
    // comes from the new reading.
    expect(alice.groups()).toEqual(['Group 1', 'Group 2', 'Group 3']);

    alice.openChannel(); // Her phone then reads the home again.
    await passTime(SECOND);

    expect(alice.groups()).toEqual([]);
  });

  // A separate service stores the automations, so a response may lack them although they still exist.
  it('a phone keeps its automations', async () => {
    leaveOut('automations');

    alice.readAgain();
    await passTime(5 * MINUTE);

    expect(alice.automations()).toEqual(['Automation 1', 'Automation 2', 'Automation 3']);
  });

  it('a phone does not wait for ever for a response with its last change', async () => {
    leaveOut('configuration');
    alice.dispatch(musicSyncActions.setIsEnabled(false)); // is saved in the configuration
    await passTime(5 * MINUTE);

    // Her phone can never see its change confirmed, so by now it must have given up asking: ten
    // minutes pass without a request.
    expect(await watchRequests(10 * MINUTE)).toEqual([]);
  });
});
