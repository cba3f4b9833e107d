import { once } from 'node:events';
import { createServer as createHttpServer } from 'node:http';
import { type AddressInfo, createServer, type Server } from 'node:net';
import { afterEach, describe, expect, it, vi } from 'vitest';
import { createBluetooth } from './bluetooth.ts';
import type { NearbyDevice } from './homeRequests.ts';
import { createPage } from './testing/createPage.ts';

// The app sets up new devices over Bluetooth. The simulated home has no radio, so its devices send the phone lines of JSON
// over TCP instead. The phone gets the list of devices nearby from the home.
const ADDRESS = '127.0.12.11';

type Phone = ReturnType<typeof createBluetooth>['calls'];

const servers: Server[] = [];
afterEach(() => {
  for (const server of servers.splice(0)) server.close();
});

it('a device can report its setup status before it answers a request', async () => {
  const onSetUpStatus = vi.fn();
  const setUpStatus = '{"provisioning":5}';
  const answer = '{"id":1,"answer":"hello"}'; // the phone's first request has the id 1
  const { phone } = await createPhoneNearDevice({
    deviceAnswersEachRequestWith: [setUpStatus, answer],
    onSetUpStatus,
  });
  await phone.bluetoothConnect('lamp');

  expect(await sendAnything(phone)).toBe('hello');
  expect(onSetUpStatus).toHaveBeenCalledExactlyOnceWith(5);
});

describe.each([
  ['a line that isn’t JSON', 'hello'],
  ['null', 'null'],
  ['a number', '7'],
  ['an empty object', '{}'],
  ['an answer to a request id that is no number', '{"id":"1","answer":""}'],
  ['an error that is no text', '{"id":1,"error":{}}'],
  ['a setup status that is no number', '{"provisioning":"5"}'],
])('a device that sends %s', (_what, invalidLine) => {
  it('is disconnected', async () => {
    const { phone, onDisconnect } = await createPhoneNearDevice({
      deviceAnswersEachRequestWith: [invalidLine],
    });
    await phone.bluetoothConnect('lamp');

    await expect(sendAnything(phone)).rejects.toThrow('invalid message');

    await vi.waitFor(() => expect(onDisconnect).toHaveBeenCalled());
    await expect(sendAnything(phone)).rejects.toThrow('No device');
  });

  it('can’t report a valid setup status right afterwards', async () => {
    const onSetUpStatus = vi.fn();
    const validStatus = '{"provisioning":5}';
    const { phone, onDisconnect } = await createPhoneNearDevice({
      deviceAnswersEachRequestWith: [invalidLine, validStatus],
      onSetUpStatus,
    });
    await phone.bluetoothConnect('lamp');

    await expect(sendAnything(phone)).rejects.toThrow('invalid message');

    await vi.waitFor(() => expect(onDisconnect).toHaveBeenCalled());
    expect(onSetUpStatus).not.toHaveBeenCalled();
  });
});

it('a connection that opens only after the user has cancelled is closed', async () => {
  const { phone, onDisconnect } = await createPhoneNearDevice();

  const connection = phone.bluetoothConnect('lamp'); // takes a moment to open
  await phone.bluetoothDisconnect(); // the user cancels

  await expect(connection).rejects.toThrow('cancelled');
  await vi.waitFor(() => expect(onDisconnect).toHaveBeenCalledOnce());
});

const sendAnything = (phone: Phone) => phone.bluetoothSend('any-endpoint', 'any text');

/**
 * Creates a phone that has found a device, whose Bluetooth service is "lamp", in the list from the home. The device responds
 * to every request with the given lines.
 */
async function createPhoneNearDevice({
  deviceAnswersEachRequestWith = [] as string[],
  onSetUpStatus = vi.fn(),
} = {}) {
  const response = deviceAnswersEachRequestWith.map((line) => `${line}\n`).join('');
  const onDisconnect = vi.fn();
  const device = createServer((socket) => {
    socket.on('data', () => socket.write(response)).on('close', onDisconnect);
  });
  const port = await listen(device);
  const home = await startHomeWith({ name: 'TOVRA-1', serviceUuid: 'lamp', address: ADDRESS, port });
  const { calls: phone } = createBluetooth(
    { phoneAddress: ADDRESS, home, isOn: () => true },
    createPage({ provisioning: onSetUpStatus }),
  );
  await phone.bluetoothScan('TOVRA');
  return { phone, onDisconnect };
}

/** Starts a home that answers every request with a list of this one device nearby. Resolves to the home's URL. */
async function startHomeWith(device: NearbyDevice) {
  const home = createHttpServer((_, response) => response.end(JSON.stringify([device])));
  return `http://${ADDRESS}:${await listen(home)}`;
}

async function listen(server: Server): Promise<number> {
  servers.push(server);
  await once(server.listen(0, ADDRESS), 'listening');
  return (server.address() as AddressInfo).port;
}
