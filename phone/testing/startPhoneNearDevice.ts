import { once } from 'node:events';
import { createServer as createHttpServer } from 'node:http';
import { type AddressInfo, createServer, type Server, type Socket } from 'node:net';
import { onTestFinished, vi } from 'vitest';
import { createBluetooth } from '../bluetooth.ts';
import { createPage } from './createPage.ts';

const ADDRESS = '127.0.12.11';

/** Starts a device, and a phone that has found it over Bluetooth but isn't connected to it yet. */
export async function startPhoneNearDevice() {
  const device = await startDevice();
  const nearbyDevices = [
    { name: 'TOVRA-1', serviceUuid: device.serviceUuid, address: ADDRESS, port: device.port },
  ];
  // The phone asks the simulated home which devices are nearby.
  const home = createHttpServer((_, response) => response.end(JSON.stringify(nearbyDevices)));

  const onSetupStatus = vi.fn();
  const { calls: phone } = createBluetooth(
    { phoneAddress: ADDRESS, home: `http://${ADDRESS}:${await listen(home)}`, isOn: () => true },
    createPage({ provisioning: onSetupStatus }),
  );
  await phone.bluetoothScan('TOVRA');
  return { phone, device, onSetupStatus };
}

async function startDevice() {
  const events: string[] = [];
  let onRequest = (_phone: Socket) => {};
  const request = new Promise<Socket>((resolve) => {
    onRequest = resolve;
  });
  const server = createServer((phone) => {
    events.push('connected');
    phone.on('data', () => onRequest(phone));
    phone.on('close', () => events.push('disconnected'));
  });
  return {
    serviceUuid: 'lamp',
    port: await listen(server),
    events,
    /** Waits for the phone's first request, and then sends these lines together. */
    async respondWith(...lines: string[]): Promise<void> {
      const phone = await request;
      phone.write(`${lines.join('\n')}\n`);
    },
  };
}

/** Starts a server, which is closed after the test. Resolves to its port. */
async function listen(server: Server): Promise<number> {
  onTestFinished(() => void server.close());
  await once(server.listen(0, ADDRESS), 'listening');
  return (server.address() as AddressInfo).port;
}
