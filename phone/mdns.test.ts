import createMulticastDns from 'multicast-dns';
import { expect, it, vi } from 'vitest';
import { createMdns } from './mdns.ts';

it('repeats its queries, but causes no storm, if a device answers with nothing but its name', async () => {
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
  const times = (what: string) => asked.filter((type) => type === what).length;
  await mdns.scan(type, () => {});
  await vi.waitFor(() => expect(times('TXT')).toBeGreaterThan(2));
  // The single service is queried no more often than the whole type.
  expect([times('SRV'), times('TXT')].filter((count) => count > times('PTR'))).toEqual([]);
  await mdns.close();
  device.destroy();
});
