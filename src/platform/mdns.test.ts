import { afterEach, beforeEach, expect, it, onTestFinished } from 'vitest';
import { type MdnsService, onMdnsService, startMdnsScan, stopMdnsScan } from './mdns';
import { startMdnsLamp } from './testing/startMdnsLamp';
import { startTestPhone, type TestPhone } from './testing/startTestPhone';

// Devices announce their services in the home network with mDNS. The phone searches for them repeatedly.

/** A type of service that no other test run announces. */
const SERVICE = `_test${process.pid}._tcp`;

let phone: TestPhone;
let lamp: ReturnType<typeof startMdnsLamp>;
let found: MdnsService[];

beforeEach(async () => {
  phone = await startTestPhone();
  lamp = startMdnsLamp({
    service: SERVICE,
    host: 'lamp-1.local',
    address: '127.0.20.7',
    port: 3333,
    texts: ['localDeviceId=a=b', 'state=NA'],
  });
  found = [];
  const stopListening = onMdnsService(SERVICE, (service) => found.push(service));
  onTestFinished(stopListening);
});
afterEach(() => phone.close());

it('a scan reports a service once, although it searches repeatedly', async () => {
  await startMdnsScan(SERVICE);

  await expect.poll(() => lamp.searches).toBeGreaterThan(2); // the answers to the second search have arrived by then
  expect(found).toHaveLength(1);
});

it('a scan reports where a service is, and its texts by name', async () => {
  await startMdnsScan(SERVICE);

  await expect
    .poll(() => found)
    .toEqual([
      {
        name: 'Lamp 1',
        host: 'lamp-1.local',
        port: 3333,
        addresses: ['127.0.20.7'],
        txt: { localDeviceId: 'a=b', state: 'NA' }, // only the first "=" separates name and value
      },
    ]);
});

it('a new scan reports the service again', async () => {
  await startMdnsScan(SERVICE);
  await expect.poll(() => found).toHaveLength(1);

  await startMdnsScan(SERVICE);

  await expect.poll(() => found).toHaveLength(2);
});

it('nothing is searched or reported after the scan was stopped', async () => {
  await startMdnsScan(SERVICE);
  await expect.poll(() => found).toHaveLength(1);

  await stopMdnsScan(SERVICE);
  const { searches } = lamp;
  await new Promise((resolve) => setTimeout(resolve, 400)); // the second search would follow after 250 ms

  expect(lamp.searches).toBe(searches);
  expect(found).toHaveLength(1);
});
