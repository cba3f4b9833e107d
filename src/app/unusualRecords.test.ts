import { beforeEach, expect, it } from 'vitest';
import { createEffect } from './testing/newRecords';
import { MINUTE, passTime, SECOND, untilDone } from './testing/virtualHome/virtualTime';
import {
  alice,
  bob,
  carol,
  cloud,
  expectInTheEnd,
  letPhonesSync,
  saveFirstTimes,
  startSharedHome,
} from './testing/virtualHome/virtualUsers';

/*
 * The home contains records that a phone can't understand completely, for example because another phone has a newer app.
 * After any change, a phone saves the whole home. Everything that its user hasn't changed must then stay as it is.
 */
beforeEach(() => startSharedHome());

interface UnusualLamp {
  /** Some fields of the lamp, as another phone has stored them in the cloud. */
  stored: object;
  /** The same fields on Alice's phone. Undefined if it can't show the lamp. */
  shown: object | undefined;
  /** What Alice's phone then saves. By default, this is what was stored. */
  saved?: object;
}

it.each<[string, UnusualLamp]>([
  [
    'a field and a state that only newer apps know',
    { stored: { mood: ['calm'], updateState: 'PAUSED' }, shown: { mood: ['calm'], updateState: 'PAUSED' } },
  ],
  ['a name in two languages', { stored: { name: { en: 'Lamp', de: 'Lampe' } }, shown: { name: undefined } }],
  [
    'a filter that can’t be converted to text, which a screen would try',
    { stored: { filterInfo: { modelNo: { toString: 1 } } }, shown: { filterInfo: undefined } },
  ],
  ['no product', { stored: { productId: undefined }, shown: { productId: '' } }],
  [
    'null as its product',
    { stored: { productId: null }, shown: { productId: '' }, saved: { productId: '' } },
  ],
  [
    'an invalid product, which can’t be shown',
    { stored: { productId: { family: 'lamp' } }, shown: undefined },
  ],
  [
    'a number as its firmware version',
    { stored: { firmwareVersion: 3 }, shown: { firmwareVersion: '3' }, saved: { firmwareVersion: '3' } },
  ],
])(
  'a lamp with %s loses nothing when a phone saves the home',
  async (_, { stored, shown, saved = stored }) => {
    await saveFirstTimes();
    const lampBefore = alice.getState().devices['Lamp 1'];
    const [lampInCloud, ...otherLamps] = structuredClone(cloud.storedAccount.settings.devices);

    Object.assign(cloud.storedAccount.settings.devices[0]!, stored);
    alice.readAgain();
    await passTime(SECOND);
    expect(alice.getState().devices['Lamp 1']).toEqual(shown && { ...lampBefore, ...shown });

    alice.renameRoom('Room 1', 'Hall');
    await letPhonesSync();

    expect(cloud.storedAccount.settings.rooms[0]).toMatchObject({ name: 'Hall' });
    expect(cloud.storedAccount.settings.devices).toEqual([{ ...lampInCloud, ...saved }, ...otherLamps]);
  },
);

// Phones save all routines together. So a phone that can't read one of them could overwrite it when it saves another.
it('a routine that is unreadable for a while keeps its hour, even if a phone saves another one', async () => {
  alice.changeRoutine('Routine 1', { hour: 5 });
  await letPhonesSync();

  const [routine1, ...otherRoutines] = cloud.storedAccount.settings.routines;
  cloud.storedAccount.settings.routines = [{ ...routine1!, tasks: 'unreadable' }, ...otherRoutines];
  alice.readAgain();
  await letPhonesSync();
  alice.changeRoutine('Routine 2', { hour: 8 });
  await letPhonesSync();
  cloud.storedAccount.settings.routines[0] = routine1!;

  await expectInTheEnd({
    routines: [
      { name: 'Routine 1', hour: 5 },
      { name: 'Routine 2', hour: 8 },
      { name: 'Routine 3', hour: 6 },
    ],
  });
});

it('effects that this app cannot read stay as they are in the cloud when another one is saved', async () => {
  const unreadable = { ...createEffect(160, 'Fire'), label: { en: 'Fire' } };
  const partlyUnreadable = { ...createEffect(161, 'Water'), sound: 'a sound that this app does not know' };
  Object.assign(cloud.storedAccount, { effects: [unreadable, partlyUnreadable] });
  alice.readAgain();
  await passTime(3 * MINUTE); // Before that, it doubts that the other effects are gone.

  // Editors only get effects with a readable name, so the first one is "Water".
  const copying = alice.changeEffects(([first]) => createEffect(162, `Copy of ${first!.label}`));

  expect(await untilDone(copying)).toBe(true);
  await letPhonesSync();
  const copy = createEffect(162, 'Copy of Water');
  expect(cloud.storedAccount.effects).toEqual([unreadable, partlyUnreadable, copy]);
  for (const { getState } of [alice, bob, carol])
    expect(getState().effects.list.map(({ id }) => id)).toEqual([160, 161, 162]);
});
