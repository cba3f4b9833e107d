import { createServer as createHttpServer } from 'node:http';
import { createServer } from 'node:net';
import { expect, it, vi } from 'vitest';
import { createBluetooth } from './bluetooth.ts';
import { createPage } from './testing/createPage.ts';
import { listen } from './testing/listen.ts';

// The phone sets up new devices over Bluetooth. In place of a radio, simulated devices send lines of JSON over TCP.

const SETUP_STATUS = '{"provisioning":5}';

it('a device can report its setup status before it answers a request', async () => {
  const ANSWER = '{"id":1,"answer":"hello"}'; // the phone's first request has the id 1
  const { phone, onSetupStatus } = await startPhoneNearDevice({ respondsWith: [SETUP_STATUS, ANSWER] });
  await phone.bluetoothConnect('lamp');

  expect(await phone.bluetoothSend('any-endpoint', 'any text')).toBe('hello');
  expect(onSetupStatus).toHaveBeenCalledExactlyOnceWith(5);
});

it.each([
  ['a line that isn’t JSON', 'hello'],
  ['null', 'null'],
  ['a number', '7'],
  ['an empty object', '{}'],
  ['an answer to a request id that is no number', '{"id":"1","answer":""}'],
  ['an error that is no text', '{"id":1,"error":{}}'],
  ['a setup status that is no number', '{"provisioning":"5"}'],
])('the phone disconnects a device that sends %s', async (_what, invalidLine) => {
  const respondsWith = [invalidLine, SETUP_STATUS];
  const { phone, deviceEvents, onSetupStatus } = await startPhoneNearDevice({ respondsWith });
  await phone.bluetoothConnect('lamp');

  await expect(phone.bluetoothSend('any-endpoint', 'any text')).rejects.toThrow('invalid message');

  await expect.poll(() => deviceEvents).toEqual(['connected', 'disconnected']);
  await expect(phone.bluetoothSend('any-endpoint', 'any text')).rejects.toThrow('No device');
  expect(onSetupStatus).not.toHaveBeenCalled(); // the phone ignores all later lines
});

it('a connection that opens only after the user has cancelled is closed', async () => {
  const { phone, deviceEvents } = await startPhoneNearDevice({ respondsWith: [] });

  const connection = phone.bluetoothConnect('lamp'); // takes a moment to open
  await phone.bluetoothDisconnect(); // the user cancels

  await expect(connection).rejects.toThrow('cancelled');
  await expect.poll(() => deviceEvents).toEqual(['connected', 'disconnected']);
});

const ADDRESS = '127.0.12.11';

/** Starts a device that responds to each request with these lines, and a phone that has found it but isn't connected. */
async function startPhoneNearDevice({ respondsWith }: { respondsWith: string[] }) {
  const deviceEvents: string[] = [];
  const device = createServer((phone) => {
    deviceEvents.push('connected');
    phone.on('data', () => phone.write(respondsWith.map((line) => `${line}\n`).join('')));
    phone.on('close', () => deviceEvents.push('disconnected'));
  });
  const nearbyDevices = [
    { name: 'TOVRA-1', serviceUuid: 'lamp', address: ADDRESS, port: await listen(device, ADDRESS) },
  ];
  // The phone asks the simulated home which devices are nearby.
  const home = createHttpServer((_, response) => response.end(JSON.stringify(nearbyDevices)));

  const onSetupStatus = vi.fn();
  const { calls: phone } = createBluetooth(
    { phoneAddress: ADDRESS, home: `http://${ADDRESS}:${await listen(home, ADDRESS)}`, isOn: () => true },
    createPage({ provisioning: onSetupStatus }),
  );
  await phone.bluetoothScan('TOVRA');
  return { phone, deviceEvents, onSetupStatus };
}
