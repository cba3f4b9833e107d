import createMulticastDns from 'multicast-dns';
import { onTestFinished } from 'vitest';

interface MdnsLamp {
  service: string;
  host: string;
  address: string;
  port?: number;
  /** What the lamp says about itself, such as "state=NA". */
  texts?: string[];
}

/**
 * Starts a lamp that answers mDNS queries step by step, as small devices do: it sends its host, text and address only
 * on request. It ends with the test.
 */
export function startMdnsLamp({ service, host, address, port = 3333, texts = [] }: MdnsLamp) {
  const mdns = createMulticastDns({ interface: '127.0.0.1', bind: '0.0.0.0' });
  onTestFinished(() => void mdns.destroy());
  const type = `${service}.local`;
  const name = `Lamp 1.${type}`;
  const ttl = 120;
  const lamp = {
    /** How often a phone has searched for this type of service. */
    searches: 0,
  };
  mdns.on('query', ({ questions }) => {
    for (const question of questions) {
      if (question.name === type) {
        lamp.searches++;
        mdns.respond([{ name: type, type: 'PTR', ttl, data: name }]);
      } else if (question.name === name && question.type === 'SRV')
        mdns.respond([{ name, type: 'SRV', ttl, data: { port, target: host } }]);
      else if (question.name === name && question.type === 'TXT')
        mdns.respond([{ name, type: 'TXT', ttl, data: texts }]);
      else if (question.name.toLowerCase() === host)
        mdns.respond([{ name: host, type: 'A', ttl, data: address }]);
    }
  });
  return lamp;
}
