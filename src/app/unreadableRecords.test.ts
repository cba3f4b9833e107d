/*
 * Stores lamps and routines that a phone can't fully read, lets the phone read and save the home,
 * and expects the cloud to hold the same records afterwards. Whether the phone shows a lamp is
 * checked separately, since even a hidden lamp must survive the save. Each test starts with a new
 * phone.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { type Phone, settingsInCloud, startPhoneInUse } from './testing/phonesOfOneCloud';
import { readAndSaveHome } from './testing/savedHome';

let phone: Phone;
beforeEach(async () => {
  phone = await startPhoneInUse();
});

// Another phone may have a newer app, which stores values that this phone can't read. This phone always saves the whole
// home, so it has to save these values as they were.
describe('a phone can save the home without changing', () => {
  it.each([
    ['a name in two languages', { name: { en: 'Lamp', de: 'Lampe' } }],
    ['a new field and a new state', { mood: ['calm'], updateState: 'PAUSED' }],
    ['a filter that can’t be converted to text', { filterInfo: { modelNo: { toString: 1 } } }],
    ['no product', { productId: undefined }],
  ])('a lamp with %s', async (_, unreadableFields) => {
    Object.assign(lampInCloud(), unreadableFields);
    // A deep copy, so that nothing the save does to the stored lamp can also change the expected
    // value.
    const lampBefore = structuredClone(lampInCloud());

    await readAndSaveHome(phone);

    expect(lampInCloud()).toEqual(lampBefore);
    expect(showsLamp()).toBe(true);
  });

  it('a lamp that the phone can’t show, because its product is invalid', async () => {
    Object.assign(lampInCloud(), { productId: { family: 'lamp' } });
    const lampBefore = structuredClone(lampInCloud());

    await readAndSaveHome(phone);

    expect(lampInCloud()).toEqual(lampBefore);
    expect(showsLamp()).toBe(false);
  });

  it('a routine of a newer app', async () => {
    settingsInCloud().routines = [routineOfNewerApp];

    await readAndSaveHome(phone);

    expect(settingsInCloud().routines).toEqual([routineOfNewerApp]);
  });

  it('a routine of a newer app, even if the cloud returns empty lists at first', async () => {
    settingsInCloud().routines = [routineOfNewerApp];
    await phone.readCloud(); // Now the phone knows the routine.

    // Empty lists could look as if everything had been removed. The phone has to keep the routine
    // it read before, rather than save a home without it.
    await readAndSaveHome(phone, { firstResponse: emptyLists });

    expect(settingsInCloud().routines).toEqual([routineOfNewerApp]);
  });

  // The tests above can use these constants, as their bodies run only after this describe block
  // has been evaluated.
  const routineOfNewerApp = { id: 201, name: 'Dusk', isEnabled: 'at weekends', tasks: 'dim' };
  const emptyLists = { devices: [], rooms: [], deviceGroups: [], routines: [], timers: [], automations: [] };
});

const lampInCloud = () => settingsInCloud().devices[0]!;
const showsLamp = () => lampInCloud().localDeviceId in phone.store.getState().devices;
