import { expect, it } from 'vitest';
import { startPhoneNearDevice } from './testing/startPhoneNearDevice.ts';

// The phone sets up new devices over Bluetooth. In place of a radio, simulated devices send lines of JSON over TCP.

const SETUP_STATUS = '{"provisioning":5}';

it('a device can report its setup status before it answers a request', async () => {
  const { phone, device, onSetupStatus } = await startPhoneNearDevice();
  await phone.bluetoothConnect(device.serviceUuid);

  const answer = phone.bluetoothSend('any-endpoint', 'any text');
  await device.respondWith(SETUP_STATUS, '{"id":1,"answer":"hello"}'); // the phone's first request has the id 1

  expect(await answer).toBe('hello');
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
  const { phone, device } = await startPhoneNearDevice();
  await phone.bluetoothConnect(device.serviceUuid);

  const answer = phone.bluetoothSend('any-endpoint', 'any text');
  await device.respondWith(invalidLine);

  await expect(answer).rejects.toThrow('invalid message');
  await expect.poll(() => device.events).toEqual(['connected', 'disconnected']);
  await expect(phone.bluetoothSend('any-endpoint', 'any text')).rejects.toThrow('No device');
});

it('a setup status is ignored if it follows an invalid line', async () => {
  const { phone, device, onSetupStatus } = await startPhoneNearDevice();
  await phone.bluetoothConnect(device.serviceUuid);

  const answer = phone.bluetoothSend('any-endpoint', 'any text');
  await device.respondWith('hello', SETUP_STATUS);

  await expect(answer).rejects.toThrow('invalid message');
  await expect.poll(() => device.events).toEqual(['connected', 'disconnected']);
  expect(onSetupStatus).not.toHaveBeenCalled();
});

it('a connection that opens only after the user has cancelled is closed', async () => {
  const { phone, device } = await startPhoneNearDevice();

  const connection = phone.bluetoothConnect(device.serviceUuid); // takes a moment to open
  await phone.bluetoothDisconnect(); // the user cancels

  await expect(connection).rejects.toThrow('cancelled');
  await expect.poll(() => device.events).toEqual(['connected', 'disconnected']);
});
