import createMulticastDns from 'multicast-dns';
import { expect, it, onTestFinished, vi } from 'vitest';
import { createMdns } from './mdns.ts';

/*
 * The phone searches in rounds. Each round asks all devices for their names (a PTR query). A device whose name is all
 * that is known is then asked for its port (SRV) and its properties (TXT).
 */
it('a device that answers only with its name is asked for the rest in each round, but not more often', async () => {
  const type = `_half${process.pid}._tcp`;
  const queries = { PTR: 0, SRV: 0, TXT: 0 };
  const device = createMulticastDns({ interface: '127.0.0.1', bind: '0.0.0.0' });
  onTestFinished(() => void device.destroy());
  device.on('query', ({ questions }) => {
    const forDevice = questions.filter(({ name }) => name.endsWith(`${type}.local`));
    if (forDevice.length === 0) return;
    for (const question of forDevice) queries[question.type as keyof typeof queries]++;
    const onlyName = { name: `${type}.local`, type: 'PTR', ttl: 120, data: `Lamp.${type}.local` } as const;
    device.respond([onlyName]);
  });
  const phone = createMdns('127.0.0.1');
  onTestFinished(() => phone.close());

  await phone.scan(type, () => {});

  await vi.waitFor(() => expect(queries.TXT).toBeGreaterThan(2));
  expect(queries.TXT).toBeLessThanOrEqual(queries.PTR);
  expect(queries.SRV).toBeLessThanOrEqual(queries.PTR);
});
