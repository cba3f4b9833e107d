import { setTimeout as sleep } from 'node:timers/promises';
import { io, type Socket } from 'socket.io-client';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { type CloudCaller, createCaller } from '../testing/createCaller.ts';
import { startTestHome, type TestHome } from '../testing/startTestHome.ts';
import { loseChannel } from './loseChannel.ts';

/*
 * Phones that are online keep a channel to the cloud. A phone that changes something publishes it there, and the cloud
 * syncs it to the other phones of the account.
 */

/** A phone's end of its channel. */
interface Channel {
  socket: Socket;
  /** All events that the phone has received. */
  received: [event: string, payload: unknown][];
}

let home: TestHome;
let demo: CloudCaller;
/** The id by which phones name their account. */
let customerId: string;
let openSockets: Socket[];

beforeEach(async () => {
  openSockets = [];
  home = await startTestHome();
  demo = await createCaller(home.cloud).logIn(home.cloud.demoAccount);
  customerId = demo.account.user.smoId;
});
afterEach(async () => {
  for (const socket of openSockets) socket.close();
  await home.close();
});

describe('a change that a phone publishes', () => {
  const rooms = [{ id: '1', name: 'Attic', icon: 'room_attic', type: 'room', devices: [] }];
  const effects = [{ id: 143, label: 'Mine', colors: [], commands: '' }];
  const deviceState = [{ deviceId: 'lamp', state: { status: 'on' } }];

  it('reaches the other phone of the account, but not the phone itself', async () => {
    const phone = await openChannel(customerId);
    const otherPhone = await openChannel(customerId);

    phone.socket.emit('publishState', { customerId, deviceState });
    phone.socket.emit('publishSettings', { customerId, rooms });
    phone.socket.emit('publishEffects', { customerId, effects });

    await expect.poll(() => otherPhone.received).toHaveLength(3);
    expect(otherPhone.received).toEqual([
      ['syncDeviceState', { deviceState }],
      ['syncSettings', { rooms }],
      ['syncEffects', effects],
    ]);
    expect(phone.received).toEqual([]);
  });

  it('is stored', async () => {
    const phone = await openChannel(customerId);

    phone.socket.emit('publishSettings', { customerId, rooms });
    phone.socket.emit('publishEffects', { customerId, effects });

    await expect.poll(async () => (await demo('GET /settings')).body).toMatchObject({ rooms });
    await expect.poll(async () => (await demo('GET /effects')).body).toEqual(effects);
  });

  it('reaches others without the mark "not in the cloud yet", which a device has after an offline setup', async () => {
    const phone = await openChannel(customerId);
    const otherPhone = await openChannel(customerId);

    const markedLamp = { localDeviceId: 'lamp', onBoardingError: 'cloudSync' };
    phone.socket.emit('publishSettings', { customerId, devices: [markedLamp] });

    await expect
      .poll(() => otherPhone.received)
      .toEqual([['syncSettings', { devices: [{ localDeviceId: 'lamp' }] }]]);
  });

  it('can’t remove the name of the Wi-Fi', async () => {
    const phone = await openChannel(customerId);

    const configuration = { ssid: '', isAlexaLinked: true };
    phone.socket.emit('publishSettings', { customerId, configuration });

    await expect
      .poll(async () => (await demo('GET /settings')).body)
      .toMatchObject({ configuration: { ssid: 'Home', isAlexaLinked: true } });
  });

  it('is ignored if it comes from another account', async () => {
    const phone = await openChannel(customerId);
    const { account } = await createCaller(home.cloud).register('stranger@tovra.example');
    const stranger = await openChannel(account.user.smoId);
    const unknownClient = await openChannel('guessed');

    stranger.socket.emit('publishSettings', { customerId, rooms });
    unknownClient.socket.emit('publishSettings', { customerId, rooms });

    await expect.poll(() => home.cloud.journal.list('publishSettings')).toHaveLength(2);
    expect((await demo('GET /settings')).body).not.toMatchObject({ rooms });
    expect(phone.received).toEqual([]);
  });

  it('is sent to no other account', async () => {
    const phone = await openChannel(customerId);
    const otherPhone = await openChannel(customerId);
    const { account } = await createCaller(home.cloud).register('stranger@tovra.example');
    const stranger = await openChannel(account.user.smoId);
    const unknownClient = await openChannel('guessed');

    phone.socket.emit('publishSettings', { customerId, rooms });

    await expect.poll(() => otherPhone.received).toHaveLength(1);
    expect(stranger.received).toEqual([]);
    expect(unknownClient.received).toEqual([]);
  });
});

it('a whole settings document keeps the automations and the name of the Wi-Fi if it lacks them', async () => {
  const automations = [{ id: 'evening' }];
  const phone = await openChannel(customerId);
  phone.socket.emit('publishSettings', { customerId, automations });
  await expect.poll(async () => (await demo('GET /settings')).body).toMatchObject({ automations });

  await demo('POST /settings', {
    rooms: [],
    devices: [],
    deviceGroups: [],
    routines: [],
    timers: [],
    configuration: { locale: 'de|en', isAlexaLinked: false },
  });

  expect((await demo('GET /settings')).body).toMatchObject({
    devices: [],
    automations,
    configuration: { ssid: 'Home', isAlexaLinked: false },
  });
});

describe('a change of a device', () => {
  it('is sent to its owner, always with "connected"', async () => {
    const phone = await openChannel(customerId);
    const { deviceId } = home.device('Kitchen lamp');

    home.device('Kitchen lamp').change({ status: 'on' });
    await home.device('Kitchen lamp').unplug();
    await home.device('Kitchen lamp').plugIn();

    await expect.poll(() => phone.received).toHaveLength(3);
    expect(phone.received).toEqual([
      ['deviceState', { deviceId, state: { status: 'on', connected: true } }],
      ['deviceState', { deviceId, state: { connected: false } }],
      ['deviceState', { deviceId, state: expect.objectContaining({ status: 'on', connected: true }) }],
    ]);
  });

  it('has an event and a format of its own for purifiers', async () => {
    const phone = await openChannel(customerId);
    const { deviceId } = home.device('Air purifier');

    home.device('Air purifier').change({ child_lock: 1 });

    await expect
      .poll(() => phone.received)
      .toEqual([['syncAirPuvraState', { localDeviceId: deviceId, child_lock: 1, connected: true }]]);
  });
});

it('a phone that changes its account gets events of the new one, and no more of the old one', async () => {
  const { account: newAccount } = await createCaller(home.cloud).register('new@tovra.example');
  const phone = await openChannel(customerId);
  await register(phone.socket, newAccount.user.smoId);

  home.device('Kitchen lamp').change({ status: 'on' }); // an event of the old account
  await confirmAddressOfNewAccount();

  await expect.poll(() => phone.received.map(([event]) => event)).toEqual(['emailApproved']);
});

describe('the cloud can simulate', () => {
  const roomsOf = (name: string) => [{ id: name, name }];
  const publishRoom = ({ socket }: Channel, name: string) =>
    socket.emit('publishSettings', { customerId, rooms: roomsOf(name) });
  const readSettings = async () => (await demo('GET /settings')).body;

  it('a channel that is lost without either side noticing', async () => {
    const phone = await openChannel(customerId);
    const deafPhone = await openChannel(customerId);
    const endInCloud = home.cloud.io.sockets.sockets.get(deafPhone.socket.id!)!;

    const closeChannel = loseChannel(endInCloud);
    publishRoom(deafPhone, 'Unheard');
    publishRoom(phone, 'Attic');
    await expect.poll(readSettings).toMatchObject({ rooms: roomsOf('Attic') });
    expect(deafPhone.socket.connected).toBe(true);
    expect(deafPhone.received).toEqual([]);
    expect(phone.received).toEqual([]);

    closeChannel();
    await expect.poll(() => deafPhone.socket.connected).toBe(false);
    expect(deafPhone.received).toEqual([]);
  });

  it('events that arrive twice', async () => {
    const phone = await openChannel(customerId);
    const otherPhone = await openChannel(customerId);
    home.cloud.faults.add({ what: 'publish*', again: 200 });

    publishRoom(phone, 'Cellar');

    const event = ['syncSettings', { rooms: roomsOf('Cellar') }];
    await expect.poll(() => otherPhone.received).toEqual([event, event]);
  });

  it('a phone that receives its own changes', async () => {
    const phone = await openChannel(customerId);
    home.cloud.faults.add({ what: 'publishSettings', echo: true });

    publishRoom(phone, 'Attic');

    await expect.poll(() => phone.received).toEqual([['syncSettings', { rooms: roomsOf('Attic') }]]);
  });

  it('a read from an outdated copy', async () => {
    await demo('POST /settings', { rooms: roomsOf('Cellar') });
    await sleep(200);
    const timeOfCopy = performance.now();
    await sleep(200);
    await demo('POST /settings', { rooms: roomsOf('Loft') });

    const ageOfCopy = performance.now() - timeOfCopy;
    home.cloud.faults.add({ what: 'GET /settings', behind: ageOfCopy, times: 1 });

    expect(await readSettings()).toMatchObject({ rooms: roomsOf('Cellar') });
    expect(await readSettings()).toMatchObject({ rooms: roomsOf('Loft') });
  });
});

/** Connects a phone, which gets the events of the account with this customer id. */
async function openChannel(customerId: string): Promise<Channel> {
  const socket = io(home.cloud.url, { transports: ['websocket'], forceNew: true });
  openSockets.push(socket);
  const received: Channel['received'] = [];
  socket.onAny((event, payload) => received.push([event, payload]));
  await new Promise<void>((resolve) => socket.once('connect', resolve));
  await register(socket, customerId);
  return { socket, received };
}

async function register(socket: Socket, customerId: string) {
  const registrations = home.cloud.journal.list('register').length;
  socket.emit('register', customerId);
  await expect.poll(() => home.cloud.journal.list('register')).toHaveLength(registrations + 1);
}

/** Opens the link in the mail that the cloud has sent to the new user. */
async function confirmAddressOfNewAccount() {
  const mailbox = await (await fetch(`${home.cloud.url}/mailbox`)).text();
  await fetch(/href="([^"]+)">Confirm address/.exec(mailbox)![1]!);
}
