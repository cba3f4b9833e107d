import { beforeEach, describe, expect, it } from 'vitest';
import { cloud, type Phone, roomsInCloud, startHome, startPhone } from './testing/phonesAtHome';

let phone: Phone;
beforeEach(startHome);
beforeEach(async () => {
  phone = await startPhone();
  await phone.untilRead();
});

// Recursive functions would fail on thousands of nested objects.
describe('a new room is saved and still there after a restart, even if deeply nested data comes from', () => {
  /** Returns an object such as `{ a: { a: { a: 1 } } }`, with this many levels. */
  const nestObjects = (levels: number) => JSON.parse(`${'{"a":'.repeat(levels)}1${'}'.repeat(levels)}`);

  it('the cloud', async () => {
    const { devices } = cloud.storedAccount.settings;
    Object.assign(devices[0]!, { mood: nestObjects(4000) });
    await phone.readHome();
    expect(phone.devices()).toHaveLength(devices.length);

    await expectToKeepNewRoom();
  });

  it('a device', async () => {
    const { clientBasics } = await phone.load(() => import('#/communication/managers/clientBasics'));
    const { localDeviceId } = phone.device('Kitchen lamp');
    clientBasics({} as never).onRoutineListChange!(localDeviceId, [{ id: 7, ...nestObjects(6000) }]);
    expect(phone.device('Kitchen lamp')).toMatchObject({ routineInfoList: [{ id: 7 }] });

    await expectToKeepNewRoom();
  });

  async function expectToKeepNewRoom(): Promise<void> {
    phone.addRoom('Attic');
    await expect.poll(roomsInCloud).toContain('Attic');
    await phone.closeApp();
    await phone.reopenApp();
    expect(phone.rooms()).toContain('Attic');
  }
});
