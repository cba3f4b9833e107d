import makeMdns, { type MulticastDNS } from 'multicast-dns';

const SERVICE = '_pmrrest._tcp.local';
const TTL_SECONDS = 120;

export interface Service {
  host: string;
  address: string;
  port: number;
  txt: Record<string, string>;
}

/** Answers mDNS queries for the home's devices, on loopback only. */
export class MdnsResponder {
  #services = new Map<string, () => Service>();
  #mdns: MulticastDNS;

  constructor() {
    this.#mdns = makeMdns({ interface: '127.0.0.1', bind: '0.0.0.0' } as makeMdns.Options);
    this.#mdns.on('query', ({ questions }) => {
      for (const describe of this.#services.values()) {
        const service = describe();
        if (questions.some(({ name }) => matchesService(name, service))) this.#announce(service);
      }
    });
    // Errors are ignored. Without multicast, phones have to find the devices in other ways.
    this.#mdns.on('error', () => {});
  }

  add(id: string, describe: () => Service): void {
    this.#services.set(id, describe);
    this.#announce(describe());
  }

  /** Removes a service without sending a goodbye, like a device that loses power. */
  remove(id: string): void {
    this.#services.delete(id);
  }

  close(): Promise<void> {
    return new Promise((resolve) => this.#mdns.destroy(() => resolve()));
  }

  #announce({ host, address, port, txt }: Service): void {
    const instance = `${host}.${SERVICE}`;
    const target = `${host}.local`;
    const ttl = TTL_SECONDS;
    const strings = Object.entries(txt).map(([key, value]) => `${key}=${value}`);
    this.#mdns.respond({
      answers: [
        { name: SERVICE, type: 'PTR', ttl, data: instance },
        { name: instance, type: 'SRV', ttl, data: { target, port } },
        { name: instance, type: 'TXT', ttl, data: strings },
        { name: target, type: 'A', ttl, data: address },
      ],
    });
  }
}

const matchesService = (name: string, { host }: Service) =>
  [SERVICE, `${host}.${SERVICE}`, `${host}.local`].some(
    (known) => known.toLowerCase() === name.toLowerCase(),
  );
