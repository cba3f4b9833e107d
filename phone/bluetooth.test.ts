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

/** A phone that is connected to a device, which answers every question with the same bytes. */
async function connectTo(answer: string) {
  const left = vi.fn();
  const device = createServer((socket) => {
    socket.on('data', () => socket.write(answer)).on('close', left);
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
  return { calls, left, provisioning };
}

it.each([
  'no JSON',
  'null',
  '7',
  '{}',
  '{"id":"1","answer":""}',
  '{"id":1,"error":{}}',
  '{"provisioning":"5"}',
])('leaves a device that says %s, and tells why', async (line) => {
  const { calls, left, provisioning } = await connectTo(`${line}\n{"provisioning":5}\n`);
  await expect(calls.bluetoothSend('pmr-id', 'identify')).rejects.toThrow('what no phone understands');
  await vi.waitFor(() => expect(left).toHaveBeenCalled());
  await expect(calls.bluetoothProof()).rejects.toThrow('No device');
  expect(provisioning).not.toHaveBeenCalled();
});

it('leaves a device that it was still connecting to when the user gave up', async () => {
  const { calls, left } = await connectTo('');
  const again = calls.bluetoothConnect('1');
  await calls.bluetoothDisconnect();
  await expect(again).rejects.toThrow('no longer wanted');
  await vi.waitFor(() => expect(left).toHaveBeenCalledTimes(2));
});
