import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { appActions } from '#/core/appSlice';
import { connectionActions } from '#/devices/connectionsSlice';
import { type DeviceRecord, deviceActions } from '#/devices/devicesSlice';
import { EncryptedLink } from '../../../simulated-home/devices/encryptedLink';
import { FWUpdateEvent, handleFirmwareReports } from '../clients/firmwareReports';
import { useConnectionStore } from '../connections/connectionStore';
import { repeatBroadcastSignal } from '../discovery/broadcastSagas';
import { PretendDevice } from './testing/PretendDevice';
import { PretendHome } from './testing/PretendHome';

let home: PretendHome;
let lamp: PretendDevice;

const pass = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds);
const { getConnection } = useConnectionStore.getState();
const calls = () => home.actions.filter(repeatBroadcastSignal.match).map(({ payload }) => payload);

beforeEach(() => {
  home = new PretendHome();
  lamp = home.addDevice('lamp');
});
afterEach(() => home.stop());

/** Replaces the device's end of the connection, so that the test can send and receive the bytes. */
function takeOverSocket(device: PretendDevice) {
  const received: Uint8Array[] = [];
  let send = (_bytes: Uint8Array) => {};
  device.shakeHands = (socket, write) => {
    device.sockets.add(socket);
    send = write;
  };
  device.receive = (_socket, bytes) => void received.push(bytes);
  return { received, send: (bytes: Uint8Array) => send(Uint8Array.from(bytes)) };
}

it('completes the handshake with a known device, and reads the data that follows it', async () => {
  const line = takeOverSocket(lamp);
  home.start();
  await pass(3_000);
  const sent: Buffer[] = [];
  const receivedTypes: string[] = [];
  const device = new EncryptedLink({
    ident: { unit_id: lamp.id },
    aesKey: lamp.record.aesKey!,
    createIvHalf: () => Buffer.alloc(8, 9),
    send: (bytes) => sent.push(bytes),
    onMessage: ({ type }) => receivedTypes.push(String(type)),
  });
  const ident = sent.shift()!;
  line.send(ident.subarray(0, 9));
  await pass(0);
  expect(home.routeTo(lamp)).not.toBe('local connecting');
  line.send(ident.subarray(9));
  await pass(0);
  expect(home.routeTo(lamp)).toBe('local connecting');
  expect(line.received.map((bytes) => [bytes.length, ...bytes.subarray(0, 4)])).toEqual([[12, 0, 8, 0, 1]]);

  // The device's first message arrives together with its half of the vectors.
  device.receive(Buffer.from(line.received.shift()!));
  device.send({ type: 'status', status: 'on' });
  line.send(Buffer.concat(sent));
  await pass(0);
  expect(home.routeTo(lamp)).toBe('local connected');
  device.receive(Buffer.from(line.received.shift()!));
  expect(receivedTypes).toEqual(['request']);
  const { useDeviceStateStore } = await import('../connections/deviceStateStore');
  expect(useDeviceStateStore.getState().deviceState.lamp).toMatchObject({ status: 'on' });
});

describe('an unfinished handshake', () => {
  it.each([
    ['ends', () => [...home.sockets.keys()].forEach((id) => void home.phone.tcpClosed(id, null)), 0],
    ['breaks', () => [...home.sockets.keys()].forEach((id) => void home.phone.tcpClosed(id, 'reset')), 0],
    ['falls silent', () => {}, 10_000],
  ])(
    'that %s keeps the connection through the cloud, and lets the device reconnect',
    async (_, stop, wait) => {
      lamp.isFrozen = true;
      home.start();
      await pass(8_000);
      expect(home.routeTo(lamp)).toBe('cloud connected');
      const before = getConnection(lamp.id);

      const { shakeHands, receive } = lamp;
      const line = takeOverSocket(lamp);
      lamp.isFrozen = false;
      home.connect(lamp);
      new EncryptedLink({
        ident: { unit_id: lamp.id },
        aesKey: lamp.record.aesKey!,
        createIvHalf: () => Buffer.alloc(8),
        send: line.send,
        onMessage: () => {},
      });
      await pass(0);
      expect(getConnection(lamp.id)).toBe(before);
      stop();
      await pass(wait);
      expect(getConnection(lamp.id)).toBe(before);

      home.sockets.clear();
      lamp.sockets.clear();
      Object.assign(lamp, { shakeHands, receive });
      home.connect(lamp);
      await pass(0);
      expect(home.routeTo(lamp)).toBe('local connected');
    },
  );
});

it.each([
  ['invalid messages', [0, 2, 0, 0, 123, 125], 10],
  ['a packet that never ends', [255, 255, 0, 0, ...Array(2000).fill(0)], 5],
])('disconnects a peer that keeps sending %s', async (_, words, seconds) => {
  const line = takeOverSocket(lamp);
  lamp.isFrozen = true;
  home.start();
  await pass(8_000);
  lamp.isFrozen = false;
  home.connect(lamp);
  const talking = setInterval(() => line.send(Uint8Array.from(words)), 1_000);
  const { size } = home.sockets;
  home.connect = () => {}; // keep the lamp from connecting again
  await pass(seconds * 1_000 - 1);
  expect([size, home.sockets.size]).toEqual([1, 1]);
  await pass(1);
  expect(home.sockets.size).toBe(0);
  clearInterval(talking);
});

it('calls a lamp again that has identified itself but not proved its key', async () => {
  const { record } = lamp;
  Object.assign(lamp, { record: { ...record, aesKey: 'ff'.repeat(16) } });
  lamp.isFrozen = true;
  home.start();
  await pass(8_000);
  home.actions.length = 0;
  lamp.isFrozen = false;
  home.connect(lamp);
  await pass(3_000);
  expect(home.routeTo(lamp)).toBe('cloud connected');
  expect(calls().at(-1)).toEqual({ repeat: 15, interval: 1_000 });
  Object.assign(lamp, { record });
  await pass(1_000);
  expect(home.routeTo(lamp)).toBe('local connected');
});

it('reconnects a lamp that was switched off and on before the app noticed', async () => {
  home.start();
  await pass(3_000);
  const old = getConnection(lamp.id)?.client;
  expect(home.routeTo(lamp)).toBe('local connected');
  home.cloud.isUp = false;
  home.setPower(lamp, false);
  home.setPower(lamp, true);
  await pass(900);
  expect(getConnection(lamp.id)?.client).toBe(old);
  await pass(3_000);
  expect(home.routeTo(lamp)).toBe('local connected');
  expect(getConnection(lamp.id)?.client).not.toBe(old);
  expect(home.sockets.size).toBe(1);
});

it('reconnects a device that the cloud does not know after it was switched off and on', async () => {
  const stranger = home.addDevice('stranger', { cloudDeviceId: undefined });
  home.start();
  await pass(3_000);
  home.setPower(stranger, false);
  void getConnection(stranger.id)?.client?.ping();
  await pass(1_100);
  expect(getConnection(stranger.id)).toEqual({ localDeviceId: 'stranger', type: 'local', status: 'offline' });
  home.setPower(stranger, true);
  await pass(1_000);
  expect(home.routeTo(stranger)).toBe('local connected');
});

it.each([
  ['no device while only the cloud may be used', [appActions.setCloudOnly(true)], 0],
  ['one device per address', [], 1],
  [
    'all devices if they may share an address',
    [appActions.setAllowMultipleVirtualDeviceConnections(true)],
    2,
  ],
])('accepts %s', async (_, settings, links) => {
  const twin = home.addDevice('twin');
  Object.assign(twin, { address: lamp.address });
  for (const setting of settings) home.store.dispatch(setting);
  home.start();
  await pass(3_000);
  expect(home.sockets.size).toBe(links);
});

describe('the firmware version that a device reports when it reconnects', () => {
  const installing = { updateState: 'INSTALLING', firmwareVersion: 'V1.0.2' } as const;
  it.each<[string, Partial<DeviceRecord>, string, object, string | undefined]>([
    [
      'completes the update if it is new',
      installing,
      'V1.0.3',
      { updateState: 'INSTALLED', firmwareVersion: 'V1.0.3' },
      'V1.0.3 Update installed',
    ],
    [
      'completes the update even if another phone has already reported the version',
      { ...installing, firmwareVersion: 'V1.0.4', firmwareUpdateTargetVersion: 'v1.0.4' },
      'V1.0.4',
      { updateState: 'INSTALLED', firmwareVersion: 'V1.0.4' },
      'V1.0.4 Update installed',
    ],
    [
      'marks the update as failed if it is still the old one',
      installing,
      'v1.0.2',
      { updateState: 'ERROR' },
      'Update failed',
    ],
    [
      'changes nothing if it is already known',
      { firmwareVersion: 'V1.0.2' },
      'v1.0.2',
      { firmwareVersion: 'V1.0.2' },
      undefined,
    ],
  ])('%s', async (_, before, version, expected, toast) => {
    const reports = vi.fn(async () => {});
    handleFirmwareReports(reports);
    home.store.dispatch(deviceActions.updateDevice({ localDeviceId: 'lamp', ...before }));
    lamp.firmwareVersion = version;
    home.start();
    await pass(3_000);
    expect(home.store.getState().devices.lamp).toMatchObject(expected);
    expect(home.toasts.map(({ text2 }) => text2)).toEqual(toast ? [toast] : []);
    // Listeners need the record from before the update to judge it.
    const { firmwareVersion } = before;
    if (version === 'V1.0.3')
      expect(reports.mock.calls).toEqual([
        [
          expect.objectContaining({
            eventSource: FWUpdateEvent.Local_TCP,
            device: expect.objectContaining({ firmwareVersion }),
          }),
        ],
      ]);
  });
});

it('reopens the server that a setup has closed when the setup starts to listen or ends', async () => {
  const { closeTcpServer } = await import('./tcpServer');
  home.start();
  for (const mode of ['start-listener', 'idle'] as const) {
    await pass(3_000);
    home.store.dispatch(connectionActions.setOnboardingMode('running'));
    await closeTcpServer();
    const links = home.sockets.size;
    const other = home.addDevice(`new-${mode}`);
    home.connect(other);
    expect(home.sockets.size).toBe(links);
    home.store.dispatch(connectionActions.setOnboardingMode(mode));
    await pass(0);
    home.connect(other);
    expect(home.sockets.size).toBe(links + 1);
  }
});

it('stores the routines that a device lists, without the empty slots', async () => {
  home.start();
  await pass(3_000);
  const reportRoutines = (...ids: number[]) => {
    const routines = ids.map((id) => ({ id }));
    getConnection(lamp.id)?.client?.handleStateResponse({ type: 'routine_list', routines });
    return home.store.getState().devices.lamp;
  };
  expect(reportRoutines(-1, 201)).toMatchObject({
    routineInfoList: [{ id: 201 }],
    routineInfoUpdatedAt: Date.now(),
  });
  expect(reportRoutines()).toMatchObject({ routineInfoList: [] });
});

it('a lamp that may have been relayed reconnects at home as soon as the cloud is down', async () => {
  home.start();
  await pass(3_000);
  home.connect(new PretendDevice(lamp.record, '127.0.21.1'));
  await pass(60_000);
  expect(home.routeTo(lamp)).toBe('cloud connected');
  home.cloud.sendEvent('connect_error');
  home.cloud.isUp = false;
  await pass(15_000);
  expect(home.routeTo(lamp)).toBe('local connected');
});

it('disconnects a relay that got in before the lamp during an outage, once the cloud is back', async () => {
  vi.spyOn(home, 'callPhones').mockReturnValue(); // the lamp is connected to the relay, so it doesn't look for a phone
  home.start();
  home.cloud.isUp = false;
  await pass(0);
  const stranger = new PretendDevice(lamp.record, '127.0.20.99');
  home.connect(stranger);
  await pass(60_000);
  expect(getConnection(lamp.id)).toMatchObject({ type: 'local', ipAddress: stranger.address });
  home.cloud.isUp = true;
  await pass(60_000);
  expect(getConnection(lamp.id)?.ipAddress).not.toBe(stranger.address);
});

it('disconnects a relay in the place of a new lamp, even if the cloud learns of the lamp only later', async () => {
  vi.spyOn(home, 'callPhones').mockReturnValue(); // the lamp is connected to the relay, so it doesn't look for a phone
  const { localDeviceId, cloudDeviceId } = lamp.record;
  home.store.dispatch(deviceActions.updateDevice({ localDeviceId, cloudDeviceId: undefined }));
  home.start();
  const stranger = new PretendDevice(lamp.record, '127.0.20.99');
  await pass(0);
  home.connect(stranger);
  await pass(1_000);
  home.store.dispatch(deviceActions.updateDevice({ localDeviceId, cloudDeviceId }));
  await pass(60_000);
  expect(getConnection(lamp.id)?.ipAddress).not.toBe(stranger.address);
});

it('notices within a minute that a device has lost power, even without the cloud', async () => {
  home.start();
  await pass(3_000);
  home.cloud.isUp = false;
  home.setPower(lamp, false);
  await pass(45_000);
  expect(home.routeTo(lamp)).toBe('cloud unreachable');
});

it('switches a device to the cloud whenever its link stalls, and calls it back', async () => {
  home.start();
  for (const _time of ['first', 'second']) {
    await pass(30_000);
    lamp.isFrozen = true;
    home.actions.length = 0;
    home.cloud.sendEvent('deviceState', { deviceId: lamp.id, state: { connected: true, status: 'on' } });
    await pass(1_001);
    expect(home.routeTo(lamp)).toBe('cloud connected');
    expect(calls().at(-1)).toEqual({ repeat: 15, interval: 1_000 });
    lamp.thaw();
    await pass(1_001);
    expect(home.routeTo(lamp)).toBe('local connected');
  }
});
