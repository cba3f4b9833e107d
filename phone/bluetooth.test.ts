import { once } from 'node:events';
import { createServer as createHttpServer } from 'node:http';
import { type AddressInfo, createServer, type Server } from 'node:net';
import { afterEach, expect, it, vi } from 'vitest';
import { createBluetooth } from './bluetooth.ts';
import { createPage } from './testing/createPage.ts';

const ADDRESS = '127.0.12.11';

const servers: Server[] = [];
afterEach(() => {
  for (const server of servers.splice(0)) server.close();
});

it.each([
  'no JSON',
  'null',
  '7',
  '{}',
  '{"id":"1","answer":""}',
  '{"id":1,"error":{}}',
  '{"provisioning":"5"}',
])('the phone disconnects from a device that sends %s, and reports why', async (message) => {
  const validMessage = '{"provisioning":5}';
  const { calls, onDisconnect, onProvisioning } = await connectToDevice(`${message}\n${validMessage}\n`);

  await expect(calls.bluetoothSend('pmr-id', 'identify')).rejects.toThrow('invalid message');

  await vi.waitFor(() => expect(onDisconnect).toHaveBeenCalled());
  await expect(calls.bluetoothProof()).rejects.toThrow('No device');
  expect(onProvisioning).not.toHaveBeenCalled();
});

it('a connection that opens only after the user has cancelled is closed', async () => {
  const { calls, onDisconnect } = await connectToDevice('');

  const secondConnection = calls.bluetoothConnect('1');
  await calls.bluetoothDisconnect();

  await expect(secondConnection).rejects.toThrow('cancelled');
  await vi.waitFor(() => expect(onDisconnect).toHaveBeenCalledTimes(2));
});

/** Connects a phone to a device that answers every request with the same text. */
async function connectToDevice(answer: string) {
  const onDisconnect = vi.fn();
  const onProvisioning = vi.fn();
  const device = createServer((socket) => {
    socket.on('data', () => socket.write(answer)).on('close', onDisconnect);
  });
  const advertisement = { name: 'TOVRA-1', serviceUuid: '1', address: ADDRESS, port: await listen(device) };
  const home = createHttpServer((_, response) => response.end(JSON.stringify([advertisement])));
  const homeUrl = `http://${ADDRESS}:${await listen(home)}`;
  const { calls } = createBluetooth(
    { phoneAddress: ADDRESS, home: homeUrl, isOn: () => true },
    createPage({ provisioning: onProvisioning }),
  );
  await calls.bluetoothScan('TOVRA');
  await calls.bluetoothConnect('1');
  return { calls, onDisconnect, onProvisioning };
}

async function listen(server: Server): Promise<number> {
  servers.push(server);
  await once(server.listen(0, ADDRESS), 'listening');
  return (server.address() as AddressInfo).port;
}
