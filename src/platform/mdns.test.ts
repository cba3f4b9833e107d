import createMulticastDns from 'multicast-dns';
import { afterEach, beforeEach, describe, expect, it, onTestFinished } from 'vitest';
import { type MdnsService, onMdnsService, startMdnsScan, stopMdnsScan } from './mdns';
import { lookUpHost } from './network';
import { startTestPhone, type TestPhone } from './testing/startTestPhone';

// Devices announce their services and names in the home network with mDNS. The phone searches for them. It is simulated, and
// sends nothing off this machine.

// Other test runs on this machine use other names.
const SERVICE = `_test${process.pid}._tcp`;
const HOST = `lamp-${process.pid}.local`;
const ADDRESS = '127.0.20.7';

let phone: TestPhone;
/** How often the phone has searched for the service. */
let searches: number;

beforeEach(async () => {
  phone = await startTestPhone();
  searches = 0;
  startLamp();
});
afterEach(() => phone.close());

describe('a scan', () => {
  let found: MdnsService[];

  beforeEach(() => {
    found = [];
    onTestFinished(onMdnsService(SERVICE, (service) => found.push(service)));
  });

  it('reports a service once, although it searches repeatedly', async () => {
    await startMdnsScan(SERVICE);

    await expect.poll(() => searches).toBeGreaterThan(2); // the answers to the second search have arrived by then
    expect(found).toHaveLength(1);
  });

  it('reports where a service is, and its texts by name', async () => {
    await startMdnsScan(SERVICE);

    await expect
      .poll(() => found)
      .toEqual([
        {
          name: 'Lamp 1',
          host: HOST,
          port: 3333,
          addresses: [ADDRESS],
          txt: { localDeviceId: 'a=b', state: 'NA' }, // only the first "=" separates name and value
        },
      ]);
  });

  it('reports the service again if it is started again', async () => {
    await startMdnsScan(SERVICE);
    await expect.poll(() => found).toHaveLength(1);

    await startMdnsScan(SERVICE);

    await expect.poll(() => found).toHaveLength(2);
  });

  it('neither searches nor reports anything after it was stopped', async () => {
    await startMdnsScan(SERVICE);
    await expect.poll(() => found).toHaveLength(1);

    await stopMdnsScan(SERVICE);
    const searchesUntilStop = searches;
    await new Promise((resolve) => setTimeout(resolve, 400)); // the second search would follow after 250 ms

    expect(searches).toBe(searchesUntilStop);
    expect(found).toHaveLength(1);
  });
});

describe('the address of a host', () => {
  it('comes from the device with that name, whatever the case of its letters', async () => {
    expect(await lookUpHost(HOST.toUpperCase())).toBe(ADDRESS);
  });

  it.each([
    ['stays the same if the app already has the address instead of a name', '10.1.2.3', '10.1.2.3'],
    ['is 127.0.0.1 for the phone itself', 'localhost', '127.0.0.1'],
    ['is null if only the internet knows the name', 'example.com', null],
  ])('%s', async (_, host, address) => {
    expect(await lookUpHost(host)).toBe(address);
  });
});

/** Starts a lamp that answers step by step, as small devices do: it sends its host, texts and address only on request. */
function startLamp() {
  const mdns = createMulticastDns({ interface: '127.0.0.1', bind: '0.0.0.0' });
  onTestFinished(() => void mdns.destroy());
  const type = `${SERVICE}.local`;
  const name = `Lamp 1.${type}`;
  const ttl = 120;
  mdns.on('query', ({ questions }) => {
    for (const question of questions) {
      if (question.name === type) {
        searches++;
        mdns.respond([{ name: type, type: 'PTR', ttl, data: name }]);
      } else if (question.name === name && question.type === 'SRV')
        mdns.respond([{ name, type: 'SRV', ttl, data: { port: 3333, target: HOST } }]);
      else if (question.name === name && question.type === 'TXT')
        mdns.respond([{ name, type: 'TXT', ttl, data: ['localDeviceId=a=b', 'state=NA'] }]);
      else if (question.name.toLowerCase() === HOST)
        mdns.respond([{ name: HOST, type: 'A', ttl, data: ADDRESS }]);
    }
  });
}
