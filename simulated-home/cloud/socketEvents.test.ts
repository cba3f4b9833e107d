import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { createCaller } from '../testing/createCaller.ts';
import {
  type CloudForPhones,
  type ConnectedPhone,
  startCloudForPhones,
} from './testing/startCloudForPhones.ts';

/*
 * Phones that are online keep a channel to the cloud. A phone that changes something publishes it there, and the cloud
 * syncs it to the other phones of the account.
 */

let home: CloudForPhones;
beforeEach(async () => {
  home = await startCloudForPhones();
});
afterEach(() => home.close());

describe('a change that a phone publishes', () => {
  const rooms = [{ id: '1', name: 'Attic', icon: 'room_attic', type: 'room', devices: [] }];
  const effects = [{ id: 143, label: 'Mine', colors: [], commands: '' }];
  const deviceState = [{ deviceId: 'lamp', state: { status: 'on' } }];

  it('reaches the other phone of the account, but not the phone itself', async () => {
    const phone = await home.connectPhone();
    const otherPhone = await home.connectPhone();

    phone.publish('publishState', { deviceState });
    phone.publish('publishSettings', { rooms });
    phone.publish('publishEffects', { effects });

    await expect.poll(() => otherPhone.received).toHaveLength(3);
    expect(otherPhone.received).toEqual([
      ['syncDeviceState', { deviceState }],
      ['syncSettings', { rooms }],
      ['syncEffects', effects],
    ]);

    await expectNoEvents(phone);
  });

  it('is stored', async () => {
    const phone = await home.connectPhone();

    phone.publish('publishSettings', { rooms });
    phone.publish('publishEffects', { effects });

    await expect.poll(home.readSettings).toMatchObject({ rooms });
    await expect.poll(async () => (await home.call('GET /effects')).body).toEqual(effects);
  });

  // A phone marks a device that was set up without the internet, until it has saved the device in the cloud.
  it('reaches the other phone without the mark "not in the cloud yet"', async () => {
    const phone = await home.connectPhone();
    const otherPhone = await home.connectPhone();

    const markedLamp = { localDeviceId: 'lamp', onBoardingError: 'cloudSync' };
    phone.publish('publishSettings', { devices: [markedLamp] });

    await expect
      .poll(() => otherPhone.received)
      .toEqual([['syncSettings', { devices: [{ localDeviceId: 'lamp' }] }]]);
  });

  it('is ignored if it comes from a phone of another account, or of none', async () => {
    const phone = await home.connectPhone();
    const stranger = await home.connectPhone(await createAccount('stranger@tovra.example'));
    const phoneWithoutAccount = await home.connectPhone('guessed-id');

    stranger.publish('publishSettings', { rooms });
    phoneWithoutAccount.publish('publishSettings', { rooms });

    await expect.poll(() => home.cloud.journal.list('publishSettings')).toHaveLength(2);
    expect(await home.readSettings()).not.toMatchObject({ rooms });

    await expectNoEvents(phone);
  });

  it('reaches no phone of another account, or of none', async () => {
    const phone = await home.connectPhone();
    const otherPhone = await home.connectPhone();
    const stranger = await home.connectPhone(await createAccount('stranger@tovra.example'));
    const phoneWithoutAccount = await home.connectPhone('guessed-id');

    phone.publish('publishSettings', { rooms });

    await expect.poll(() => otherPhone.received).toHaveLength(1);

    await expectNoEvents(stranger);
    await expectNoEvents(phoneWithoutAccount);
  });
});

describe('a change of a device', () => {
  it('is sent to its owner, always with "connected"', async () => {
    const phone = await home.connectPhone();
    const lamp = home.device('Kitchen lamp');
    const { deviceId } = lamp;

    await home.call(`POST /device/${lamp.record.cloudDeviceId}/command`, { type: 'request', status: 'on' });
    await lamp.unplug();
    await lamp.plugIn();

    await expect.poll(() => phone.received).toHaveLength(3);
    expect(phone.received).toEqual([
      ['deviceState', { deviceId, state: { status: 'on', connected: true } }],
      ['deviceState', { deviceId, state: { connected: false } }],
      ['deviceState', { deviceId, state: expect.objectContaining({ status: 'on', connected: true }) }],
    ]);
  });

  it('has an event and a format of its own for purifiers', async () => {
    const phone = await home.connectPhone();
    const purifier = home.device('Air purifier');

    purifier.change({ child_lock: 1 });

    await expect
      .poll(() => phone.received)
      .toEqual([['syncAirPuvraState', { localDeviceId: purifier.deviceId, child_lock: 1, connected: true }]]);
  });
});

it('a phone that changes its account gets events of the new one, and no more of the old one', async () => {
  const newAccount = await createAccount('new@tovra.example');
  const phone = await home.connectPhone();
  await phone.register(newAccount);

  home.device('Kitchen lamp').change({ status: 'on' }); // an event of the old account
  await confirmAddressOfNewAccount(); // an event of the new one

  await expect.poll(() => phone.received.map(([event]) => event)).toEqual(['emailApproved']);
});

/** Creates an account, and returns the customer id with which phones register for its events. */
async function createAccount(email: string): Promise<string> {
  const { account } = await createCaller(home.cloud).register(email);
  return account.user.smoId;
}

/** Opens the link in the mail that the cloud has sent to the new user. */
async function confirmAddressOfNewAccount() {
  const mailbox = await (await fetch(`${home.cloud.url}/mailbox`)).text();
  await fetch(/href="([^"]+)">Confirm address/.exec(mailbox)![1]!);
}

/** Sends the phone a last event, which must be the only one that it gets. Events arrive in order. */
async function expectNoEvents({ socket, received }: ConnectedPhone) {
  home.cloud.io.to(socket.id!).emit('last event');
  await expect.poll(() => received).toEqual([['last event', undefined]]);
}
