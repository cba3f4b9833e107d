import createMulticastDns from 'multicast-dns';
import { expect, it, vi } from 'vitest';
import { createMdns } from './mdns.ts';

it('a device that answers with nothing but its name is queried again, but no more often than all devices', async () => {
  const type = `_half${process.pid}._tcp`;
  const queries = { PTR: 0, SRV: 0, TXT: 0 };
  const device = createMulticastDns({ interface: '127.0.0.1', bind: '0.0.0.0' });
  device.on('query', ({ questions }) => {
    const forDevice = questions.filter(({ name }) => name.endsWith(`${type}.local`));
    if (forDevice.length === 0) return;
    for (const question of forDevice) queries[question.type as keyof typeof queries]++;
    device.respond([{ name: `${type}.local`, type: 'PTR', ttl: 120, data: `Lamp.${type}.local` }]);
  });
  const mdns = createMdns('127.0.0.1');

  await mdns.scan(type, () => {});

  await vi.waitFor(() => expect(queries.TXT).toBeGreaterThan(2));
  expect(queries.TXT).toBeLessThanOrEqual(queries.PTR);
  expect(queries.SRV).toBeLessThanOrEqual(queries.PTR);
  await mdns.close();
  device.destroy();
});
