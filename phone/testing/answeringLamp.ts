import createMulticastDns from 'multicast-dns';
import { onTestFinished } from 'vitest';

/** Starts a lamp that answers all searches over mDNS until the test ends. */
export function startAnsweringLamp({ type, port }: { type: string; port: number }): void {
  const lamp = createMulticastDns({ interface: '127.0.0.1', bind: '0.0.0.0' });
  onTestFinished(() => void lamp.destroy());
  const name = `Lamp.${type}.local`;
  lamp.on('query', () =>
    lamp.respond([
      { name: `${type}.local`, type: 'PTR', ttl: 120, data: name },
      { name, type: 'SRV', ttl: 120, data: { port, target: 'lamp.local' } },
      { name, type: 'TXT', ttl: 120, data: [] },
      { name: 'lamp.local', type: 'A', ttl: 120, data: '127.0.20.7' },
    ]),
  );
}
