import { setTimeout as sleep } from 'node:timers/promises';
import { io, type Socket } from 'socket.io-client';
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { Home } from '../home.ts';
import { type CloudCaller, createCaller } from '../testing/createCaller.ts';
import { startTestHome } from '../testing/startTestHome.ts';
import { loseChannel } from './loseChannel.ts';

let home: Home;
let demo: CloudCaller;
let sockets: Socket[];

beforeEach(async () => {
  sockets = [];
  home = await startTestHome();
  demo = await createCaller(home.cloud).logIn(home.cloud.demoAccount);
});
afterEach(async () => {
  for (const socket of sockets) socket.close();
  await home.close();
});

/** Connects an app to the WebSocket and records all events that it receives. */
async function connect(customerId: string) {
  const socket = io(home.cloud.url, { transports: ['websocket'], forceNew: true });
  sockets.push(socket);
  const received: [event: string, payload: unknown][] = [];
  socket.onAny((event, payload) => received.push([event, payload]));
  await new Promise<void>((resolve) => socket.once('connect', resolve));
  const register = async (id: string) => {
    const registrations = home.cloud.journal.list('register').length;
    socket.emit('register', id);
    await expect.poll(() => home.cloud.journal.list('register').length).toBe(registrations + 1);
  };
  await register(customerId);
  return {
    socket,
    received,
    register,
    emit: (event: string, payload: object) => socket.emit(event, payload),
  };
}

test('published changes reach the other phones of the account, and are stored', async () => {
  const { smoId: customerId } = demo.account.user;
  const first = await connect(customerId);
  const second = await connect(customerId);
  const stranger = await createCaller(home.cloud).register('stranger@tovra.example');
  const other = await connect(stranger.account.user.smoId);
  const nobody = await connect('guessed');

  const deviceState = [{ deviceId: 'abc', state: { status: 'on' } }];
  const rooms = [{ id: '1', name: 'Attic', icon: 'room_attic', type: 'room', devices: [] }];
  const devices = [{ localDeviceId: 'abc', onBoardingError: 'cloudSync' }];
  const effects = [{ id: 143, label: 'Mine', colors: [], commands: '' }];
  first.emit('publishState', { customerId, deviceState });
  first.emit('publishSettings', {
    customerId,
    rooms,
    devices,
    configuration: { ssid: '', isAlexaLinked: true },
  });
  first.emit('publishSettings', { customerId, automations: [{ id: 'a' }] });
  first.emit('publishEffects', { customerId, effects });
  // Other accounts and unregistered clients can't publish for this account.
  for (const { emit } of [other, nobody]) emit('publishSettings', { customerId, rooms: [] });

  await expect.poll(() => second.received).toHaveLength(4);
  expect(second.received).toEqual([
    ['syncDeviceState', { deviceState }],
    ['syncSettings', expect.objectContaining({ rooms, devices: [{ localDeviceId: 'abc' }] })],
    ['syncSettings', { automations: [{ id: 'a' }] }],
    ['syncEffects', effects],
  ]);
  expect([first, other, nobody].map(({ received }) => received)).toEqual([[], [], []]);
  home.cloud.faults.add({ what: 'publishState', echo: true });
  first.emit('publishState', { customerId, deviceState });
  await expect.poll(() => first.received).toEqual([['syncDeviceState', { deviceState }]]);
  await expect.poll(() => home.cloud.journal.list('publishSettings')).toHaveLength(4);
  expect((await demo('GET /settings')).body).toMatchObject({ rooms });
  expect((await demo('GET /effects')).body).toEqual(effects);

  // Automations and the Wi-Fi's name are kept if a whole document doesn't contain them.
  const configuration = { locale: 'de|en', isAlexaLinked: false };
  await demo('POST /settings', {
    rooms,
    devices: [],
    deviceGroups: [],
    routines: [],
    timers: [],
    configuration,
  });
  expect((await demo('GET /settings')).body).toMatchObject({
    rooms,
    devices: [],
    automations: [{ id: 'a' }],
    configuration: { ssid: 'Home', isAlexaLinked: false },
  });
});

test('the owner gets every change of a device, always with "connected"', async () => {
  const phone = await connect(demo.account.user.smoId);
  const [lamp, purifier] = [home.device('Kitchen lamp'), home.device('Air purifier')];
  lamp.change({ status: 'on' });
  purifier.change({ child_lock: 1 });
  await lamp.unplug();
  await lamp.plugIn();
  await expect.poll(() => phone.received).toHaveLength(4);
  const { deviceId } = lamp;
  expect(phone.received).toEqual([
    ['deviceState', { deviceId, state: { status: 'on', connected: true } }],
    ['syncAirPuvraState', { localDeviceId: purifier.deviceId, child_lock: 1, connected: true }],
    ['deviceState', { deviceId, state: { connected: false } }],
    ['deviceState', { deviceId, state: expect.objectContaining({ status: 'on', connected: true }) }],
  ]);
});

test('a phone that changes its account only gets events of the new one', async () => {
  const stranger = await createCaller(home.cloud).register('new@tovra.example');
  const phone = await connect(demo.account.user.smoId);
  await phone.register(stranger.account.user.smoId);
  home.device('Kitchen lamp').change({ status: 'on' });
  const mailbox = await (await fetch(`${home.cloud.url}/mailbox`)).text();
  await fetch(/href="([^"]+)">Confirm address/.exec(mailbox)![1]!);
  await expect.poll(() => phone.received).toHaveLength(1);
  expect(phone.received[0]![0]).toBe('emailApproved');
});

test('simulates lost connections, duplicate events and outdated reads', async () => {
  const { smoId: customerId } = demo.account.user;
  const [one, other] = [await connect(customerId), await connect(customerId)];
  const rooms = (name: string) => [{ id: name, name }];
  const { cloud } = home;
  const closeOther = loseChannel(cloud.io.sockets.sockets.get(other.socket.id!)!);
  other.emit('publishSettings', { customerId, rooms: rooms('Unheard') });
  cloud.faults.add({ what: 'publish*', again: 200 });
  one.emit('publishSettings', { customerId, rooms: rooms('Attic') });
  await cloud.journal.waitFor(({ what }) => what === 'publishSettings');
  expect(other.socket.connected).toBe(true);
  closeOther();
  await expect.poll(() => other.socket.connected).toBe(false);
  expect([one.received, other.received]).toEqual([[], []]);

  const third = await connect(customerId);
  one.emit('publishSettings', { customerId, rooms: rooms('Cellar') });
  const expectedEvent = ['syncSettings', { rooms: rooms('Cellar') }];
  await expect
    .poll(() => third.received.filter(([, payload]) => JSON.stringify(payload).includes('Cellar')))
    .toEqual([expectedEvent, expectedEvent]);

  const roomsNow = async () => (await demo('GET /settings')).body;
  expect(await roomsNow()).toMatchObject({ rooms: rooms('Cellar') });
  await cloud.data.saved(); // the other phones are notified before the data is saved
  const since = performance.now();
  await sleep(400);
  await demo('POST /settings', { rooms: rooms('Loft') });
  cloud.faults.add({ what: 'GET /settings', behind: performance.now() - since - 200, times: 1 });
  expect(await roomsNow()).toMatchObject({ rooms: rooms('Cellar') });
  expect(await roomsNow()).toMatchObject({ rooms: rooms('Loft') });
});
