import createMulticastDns from 'multicast-dns';
import { expect, it } from 'vitest';
import { createMdns } from './mdns.ts';

it('asks on for a while, but starts no storm, when a device answers every question with its name alone', async () => {
  const type = `_half${process.pid}._tcp`;
  const device = createMulticastDns({ interface: '127.0.0.1', bind: '0.0.0.0' });
  const asked: string[] = [];
  device.on('query', ({ questions }) => {
    const meant = questions.filter(({ name }) => name.endsWith(`${type}.local`));
    if (meant.length === 0) return;
    asked.push(...meant.map((question) => question.type));
    device.respond([{ name: `${type}.local`, type: 'PTR', ttl: 120, data: `Lamp.${type}.local` }]);
  });
  const mdns = createMdns('127.0.0.1');
  await mdns.scan(type, () => {});
  await new Promise((resolve) => setTimeout(resolve, 1500));
  await mdns.close();
  device.destroy();
  // At once, after a quarter of a second and after one more.
  expect(asked.sort()).toEqual(['PTR', 'PTR', 'PTR', 'SRV', 'SRV', 'SRV', 'TXT', 'TXT', 'TXT']);
});
