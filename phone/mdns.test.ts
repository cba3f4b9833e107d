import createMulticastDns from 'multicast-dns';
import { expect, it, vi } from 'vitest';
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
  const times = (what: string) => asked.filter((type) => type === what).length;
  await mdns.scan(type, () => {});
  await vi.waitFor(() => expect(times('TXT')).toBeGreaterThan(2));
  // About the one service no more often than about all of them.
  expect([times('SRV'), times('TXT')].filter((count) => count > times('PTR'))).toEqual([]);
  await mdns.close();
  device.destroy();
});
