import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import createMulticastDns from 'multicast-dns';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { type MdnsService, onMdnsService, startMdnsScan, stopMdnsScan } from './mdns';
import {
  getNetworkState,
  getWifiName,
  lookUpHost,
  type NetworkState,
  onNetworkChange,
  ping,
} from './network';
import { startTestPhone, type TestPhone } from './testing/startTestPhone';

let phone: TestPhone;
const ends: (() => void)[] = [];
beforeEach(async () => {
  const home = createServer(async (request, response) => {
    if (request.url === '/reachable/127.0.20.9') return; // never answers
    response.end(JSON.stringify({ reachable: request.url === '/reachable/127.0.20.7' }));
  });
  home.listen(0, '127.0.0.1');
  await once(home, 'listening');
  ends.push(
    () => home.closeAllConnections(),
    () => home.close(),
  );
  phone = await startTestPhone({ home: `http://127.0.0.1:${(home.address() as AddressInfo).port}` });
});
afterEach(async () => {
  for (const end of ends.splice(0)) end();
  await phone.close();
});

/**
 * Starts a lamp that answers piece by piece, as small devices do: it sends its host, text and address only on request.
 */
function startLamp(type: string, host: string) {
  const mdns = createMulticastDns({ interface: '127.0.0.1', bind: '0.0.0.0' });
  const name = `Lamp 1.${type}.local`;
  const lamp = { state: 'NA', questions: 0, leave: () => {} };
  mdns.on('query', ({ questions }) => {
    for (const question of questions) {
      if (question.name === `${type}.local`) {
        lamp.questions++;
        mdns.respond([{ name: question.name, type: 'PTR', ttl: 120, data: name }]);
      } else if (question.name === name && question.type === 'SRV')
        mdns.respond([{ name, type: 'SRV', ttl: 120, data: { port: 3333, target: host } }]);
      else if (question.name === name && question.type === 'TXT')
        mdns.respond([{ name, type: 'TXT', ttl: 120, data: ['localDeviceId=a=b', `state=${lamp.state}`] }]);
      else if (question.name.toLowerCase() === host)
        mdns.respond([{ name: host, type: 'A', ttl: 120, data: '127.0.20.7' }]);
    }
  });
  lamp.leave = () => mdns.respond([{ name: `${type}.local`, type: 'PTR', ttl: 0, data: name }]);
  ends.push(() => mdns.destroy());
  return lamp;
}

it('reports each service once per scan, and none after the scan was stopped', async () => {
  const type = `_test${process.pid}._tcp`;
  const lamp = startLamp(type, 'lamp-1.local');
  const found: MdnsService[] = [];
  onMdnsService(type, (service) => found.push(service));

  await startMdnsScan(type);
  await expect
    .poll(() => found)
    .toEqual([
      {
        name: 'Lamp 1',
        host: 'lamp-1.local',
        port: 3333,
        addresses: ['127.0.20.7'],
        txt: { localDeviceId: 'a=b', state: 'NA' },
      },
    ]);
  await expect.poll(() => lamp.questions).toBeGreaterThan(1); // queried again, but reported only once
  expect(found).toHaveLength(1);

  await startMdnsScan(type);
  await expect.poll(() => found).toHaveLength(2);
  await stopMdnsScan(type);
  const asked = lamp.questions;
  await new Promise((resolve) => setTimeout(resolve, 400));
  expect([lamp.questions, found.length]).toEqual([asked, 2]);
});

it('resolves host names at home, and sends no queries outside', async () => {
  startLamp('_other._tcp', `lamp-${process.pid}.local`);
  expect(
    await Promise.all([`LAMP-${process.pid}.local`, '10.1.2.3', 'localhost', 'example.com'].map(lookUpHost)),
  ).toEqual(['127.0.20.7', '10.1.2.3', '127.0.0.1', null]);
});

it('asks the simulated home which devices can be reached', async () => {
  expect(await ping('127.0.20.7')).toBeGreaterThan(0);
  expect(await ping('127.0.20.8')).toBeNull();
  expect(await ping('127.0.20.9', 30)).toBeNull();
});

it('reports changes of the network, including those from the command line', async () => {
  const states: NetworkState[] = [];
  onNetworkChange((state) => states.push(state));
  expect(await getNetworkState()).toEqual({
    type: 'wifi',
    isConnected: true,
    isInternetReachable: true,
    ipAddress: phone.address,
    subnet: '255.0.0.0',
  });
  phone.setNetwork({ type: 'none' });
  await expect.poll(() => states.at(-1)).toMatchObject({ type: 'none', isConnected: false, ipAddress: null });
  expect(await getWifiName()).toBeNull();

  const change = (body: string, token: string) =>
    fetch(`${phone.url}phone/network`, {
      method: 'POST',
      body,
      headers: { Authorization: `Bearer ${token}` },
    });
  expect((await change('{"wifiName":"Garden"}', 'guess')).status).toBe(403);
  expect((await change('{"wifiName":5}', phone.token)).status).toBe(400);
  expect((await change('{"type":"wifi","wifiName":"Garden"}', phone.token)).status).toBe(200);
  const { address: ipAddress } = phone;
  await expect
    .poll(() => states.at(-1))
    .toMatchObject({ type: 'wifi', isInternetReachable: true, ipAddress });
  expect(await getWifiName()).toBe('Garden');
});
