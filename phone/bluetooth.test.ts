import { once } from 'node:events';
import { createServer as createHome } from 'node:http';
import { type AddressInfo, createServer, type Server } from 'node:net';
import { afterEach, expect, it, vi } from 'vitest';
import { createBluetooth } from './bluetooth.ts';
import type { PhoneEvents } from './calls.ts';

const ADDRESS = '127.0.12.11';
const servers: Server[] = [];
afterEach(() => {
  for (const server of servers.splice(0)) server.close();
});

async function listen(server: Server): Promise<number> {
  servers.push(server);
  await once(server.listen(0, ADDRESS), 'listening');
  return (server.address() as AddressInfo).port;
}

/** Connects a phone to a device that answers every request with the same bytes. */
async function connectTo(answer: string) {
  const disconnected = vi.fn();
  const device = createServer((socket) => {
    socket.on('data', () => socket.write(answer)).on('close', disconnected);
  });
  const advertisement = { name: 'TOVRA-1', serviceUuid: '1', address: ADDRESS, port: await listen(device) };
  const home = createHome((_, response) => response.end(JSON.stringify([advertisement])));
  const provisioning = vi.fn();
  const { calls } = createBluetooth(
    { phoneAddress: ADDRESS, home: `http://${ADDRESS}:${await listen(home)}`, isOn: () => true },
    { provisioning } as Partial<PhoneEvents> as PhoneEvents,
  );
  await calls.bluetoothScan('TOVRA');
  await calls.bluetoothConnect('1');
  return { calls, disconnected, provisioning };
}

it.each([
  'no JSON',
  'null',
  '7',
  '{}',
  '{"id":"1","answer":""}',
  '{"id":1,"error":{}}',
  '{"provisioning":"5"}',
])('disconnects from a device that sends %s, and reports why', async (line) => {
  const { calls, disconnected, provisioning } = await connectTo(`${line}\n{"provisioning":5}\n`);
  await expect(calls.bluetoothSend('pmr-id', 'identify')).rejects.toThrow('invalid message');
  await vi.waitFor(() => expect(disconnected).toHaveBeenCalled());
  await expect(calls.bluetoothProof()).rejects.toThrow('No device');
  expect(provisioning).not.toHaveBeenCalled();
});

it('closes a connection that opens only after the user has cancelled', async () => {
  const { calls, disconnected } = await connectTo('');
  const again = calls.bluetoothConnect('1');
  await calls.bluetoothDisconnect();
  await expect(again).rejects.toThrow('cancelled');
  await vi.waitFor(() => expect(disconnected).toHaveBeenCalledTimes(2));
});
