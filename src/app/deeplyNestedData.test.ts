import { beforeEach, expect, it } from 'vitest';
import { type Phone, settingsInCloud, startPhoneInUse } from './testing/phonesOfOneCloud';

/*
 * The phone receives thousands of nested objects, on which recursive functions would fail. Later changes must still be
 * saved in the cloud and on the phone.
 */

let phone: Phone;
beforeEach(async () => {
  phone = await startPhoneInUse();
});

it('changes are still saved if the cloud returns a device with deeply nested data', async () => {
  Object.assign(settingsInCloud().devices[0]!, { mood: nestObjects(4000) });
  await phone.readCloud();
  expect(phone.devices()).toHaveLength(settingsInCloud().devices.length);

  phone.addRoom('Attic');

  await expectSavedAttic();
});

it('changes are still saved if a device sends a routine with deeply nested data', async () => {
  await receiveRoutineList('Kitchen lamp', [{ id: 7, ...nestObjects(6000) }]);
  expect(phone.device('Kitchen lamp')).toMatchObject({ routineInfoList: [{ id: 7 }] });

  phone.addRoom('Attic');

  await expectSavedAttic();
});

/** Returns an object such as `{ a: { a: { a: 1 } } }`, with this many levels. */
const nestObjects = (levels: number) => JSON.parse(`${'{"a":'.repeat(levels)}1${'}'.repeat(levels)}`);

async function receiveRoutineList(sender: string, routines: { id: number }[]) {
  const { clientBasics } = await import('#/communication/managers/clientBasics');
  clientBasics({} as never).onRoutineListChange!(phone.device(sender).localDeviceId, routines);
}

/** Expects the new room in the cloud, and on the phone after its app was closed and opened again. */
async function expectSavedAttic() {
  await expect.poll(() => settingsInCloud().rooms.at(-1)).toMatchObject({ name: 'Attic' });
  await phone.closeApp();
  const reopenedPhone = await phone.reopenApp();
  expect(reopenedPhone.rooms()).toContain('Attic');
}
