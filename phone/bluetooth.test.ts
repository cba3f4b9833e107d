import { once } from 'node:events';
import { createServer as createHttpServer } from 'node:http';
import { type AddressInfo, createServer, type Server } from 'node:net';
import { afterEach, expect, it, vi } from 'vitest';
import { createBluetooth } from './bluetooth.ts';
import { createPage } from './testing/createPage.ts';

// The app sets up new devices over Bluetooth. The simulated home has no radio, so its devices send the phone lines of JSON
// over TCP instead. The phone gets the list of devices nearby from the home.
const ADDRESS = '127.0.12.11';

const servers: Server[] = [];
afterEach(() => {
  for (const server of servers.splice(0)) server.close();
});

it.each([
  ['a line that isn’t JSON', 'hello'],
  ['null', 'null'],
  ['a number', '7'],
  ['an empty object', '{}'],
  ['an answer to a request id that is no number', '{"id":"1","answer":""}'],
  ['an error that is no text', '{"id":1,"error":{}}'],
  ['a setup status that is no number', '{"provisioning":"5"}'],
])('the phone disconnects from a device that sends %s', async (_what, invalidLine) => {
  const onSetUpStatus = vi.fn();
  const validLine = '{"provisioning":5}'; // must be ignored, because it follows the invalid one
  const { phone, onDisconnect } = await findDevice({
    answerToEveryRequest: `${invalidLine}\n${validLine}\n`,
    onSetUpStatus,
  });
  await phone.bluetoothConnect('lamp');

  const request = phone.bluetoothSend('pmr-id', 'identify'); // any request

  await expect(request).rejects.toThrow('invalid message');
  await vi.waitFor(() => expect(onDisconnect).toHaveBeenCalled());
  await expect(phone.bluetoothProof()).rejects.toThrow('No device'); // as any call without a connection
  expect(onSetUpStatus).not.toHaveBeenCalled(); // neither for the invalid line nor for the valid one
});

it('a connection that opens only after the user has cancelled is closed', async () => {
  const { phone, onDisconnect } = await findDevice();

  const connection = phone.bluetoothConnect('lamp');
  await phone.bluetoothDisconnect();

  await expect(connection).rejects.toThrow('cancelled');
  await vi.waitFor(() => expect(onDisconnect).toHaveBeenCalledOnce());
});

/** Creates a phone that has found a device with the Bluetooth service "lamp". */
async function findDevice({ answerToEveryRequest = '', onSetUpStatus = vi.fn() } = {}) {
  const onDisconnect = vi.fn();
  const device = createServer((socket) => {
    socket.on('data', () => socket.write(answerToEveryRequest)).on('close', onDisconnect);
  });
  const port = await listen(device);
  const advertisement = { name: 'TOVRA-1', serviceUuid: 'lamp', address: ADDRESS, port };
  // The home answers every request with the list of devices nearby.
  const home = createHttpServer((_, response) => response.end(JSON.stringify([advertisement])));
  const homeUrl = `http://${ADDRESS}:${await listen(home)}`;
  const { calls: phone } = createBluetooth(
    { phoneAddress: ADDRESS, home: homeUrl, isOn: () => true },
    createPage({ provisioning: onSetUpStatus }),
  );
  await phone.bluetoothScan('TOVRA');
  return { phone, onDisconnect };
}

async function listen(server: Server): Promise<number> {
  servers.push(server);
  await once(server.listen(0, ADDRESS), 'listening');
  return (server.address() as AddressInfo).port;
}
