import type { Answer, Question } from 'dns-packet';
import createMulticastDns, { type MulticastDNS } from 'multicast-dns';
import type { MdnsService } from './calls.ts';

/**
 * The pauses between queries, in milliseconds. Queries are repeated because packets can get lost. The last pause is
 * used for all further queries.
 */
const QUERY_PAUSES = [250, 1000, 2000, 4000, 8000];
/** How many names a scan remembers for each kind of record. No home has this many. */
const MAX_NAMES = 500;
const HOST_LOOKUP_TIMEOUT = 2000;

export interface Mdns {
  /** Starts a new scan for a type such as "_pmrrest._tcp". Each service is reported once, and again if it changes. */
  scan(type: string, found: (service: MdnsService) => void): Promise<void>;
  stop(type: string): void;
  /** Returns the address of a host such as "lamp.local", or null if it doesn't answer. */
  lookUp(host: string): Promise<string | null>;
  close(): Promise<void>;
}

interface Scan {
  found(service: MdnsService): void;
  /** The last report of each service, so that it is reported again only if it has changed. */
  reported: Map<string, string>;
  records: Records;
  /**
   * The SRV, TXT and A records that were already requested. Without this set, a device with incomplete answers would be
   * queried endlessly. The first few rounds of a scan clear the set, so that lost answers are requested again.
   */
  requested: Set<string>;
  timer?: NodeJS.Timeout;
}

/** Multicast DNS on one of this machine's network interfaces, opened on first use. */
export function createMdns(interfaceAddress: string): Mdns {
  let opening: Promise<MulticastDNS> | null = null;
  const scans = new Map<string, Scan>();
  const hostLookups = new Set<(answers: Answer[]) => void>();

  function open(): Promise<MulticastDNS> {
    opening ??= new Promise((resolve, reject) => {
      // Binds to all addresses, since a socket that is bound to one of them receives no multicast.
      const mdns = createMulticastDns({ interface: interfaceAddress, bind: '0.0.0.0' });
      mdns.once('ready', () => resolve(mdns));
      mdns.on('error', (error) => {
        opening = null;
        mdns.destroy();
        reject(new Error(`Cannot search for devices with mDNS: ${error.message}`));
      });
      mdns.on('response', ({ answers, additionals }) => {
        const all = [...answers, ...additionals];
        for (const handleAnswers of hostLookups) handleAnswers(all);
        for (const [type, scan] of scans) readAnswers(mdns, type, scan, all);
      });
    });
    return opening;
  }

  function stop(type: string) {
    clearTimeout(scans.get(type)?.timer);
    scans.delete(type);
  }

  return {
    async scan(type, found) {
      stop(type);
      const scan: Scan = { found, reported: new Map(), records: createRecords(), requested: new Set() };
      scans.set(type, scan);
      const mdns = await open();
      const query = (round: number) => {
        if (scans.get(type) !== scan) return;
        mdns.query([{ name: `${type}.local`, type: 'PTR' }]);
        if (round < QUERY_PAUSES.length) scan.requested.clear();
        scan.timer = setTimeout(query, QUERY_PAUSES[round] ?? QUERY_PAUSES.at(-1), round + 1);
      };
      query(0);
    },
    stop,
    async lookUp(host) {
      const mdns = await open();
      return new Promise((resolve) => {
        const finish = (address: string | null) => {
          hostLookups.delete(handleAnswers);
          clearTimeout(limit);
          clearInterval(repeat);
          resolve(address);
        };
        const handleAnswers = (answers: Answer[]) => {
          const answer = answers.find((record) => record.type === 'A' && isSameName(record.name, host));
          if (answer?.type === 'A') finish(answer.data);
        };
        const query = () => mdns.query([{ name: host, type: 'A' }]);
        const limit = setTimeout(finish, HOST_LOOKUP_TIMEOUT, null);
        const repeat = setInterval(query, 500);
        hostLookups.add(handleAnswers);
        query();
      });
    },
    async close() {
      for (const type of [...scans.keys()]) stop(type);
      const mdns = await opening?.catch(() => null); // opening has failed
      if (mdns) await new Promise<void>((resolve) => mdns.destroy(resolve));
    },
  };
}

/** The records that one scan has received so far, by name in lower case. */
interface Records {
  services: Map<string, string>;
  targets: Map<string, { host: string; port: number }>;
  texts: Map<string, Record<string, string>>;
  addresses: Map<string, string[]>;
}

const createRecords = (): Records => ({
  services: new Map(),
  targets: new Map(),
  texts: new Map(),
  addresses: new Map(),
});

const isSameName = (a: string, b: string) => a.toLowerCase() === b.toLowerCase();

function remember<T>(map: Map<string, T>, name: string, value: T): void {
  if (map.size < MAX_NAMES || map.has(name)) map.set(name, value);
}

function readAnswers(mdns: MulticastDNS, type: string, scan: Scan, answers: Answer[]) {
  const { services, targets, texts, addresses } = scan.records;
  const updatedHosts = new Set<string>(); // hosts whose old addresses this packet replaces
  for (const record of answers) {
    const name = record.name.toLowerCase();
    if (record.type === 'PTR' && isSameName(record.name, `${type}.local`)) {
      const service = record.data.toLowerCase();
      if (record.ttl === 0) {
        // The service is going away. If it comes back, it is reported again.
        services.delete(service);
        scan.reported.delete(service);
      } else remember(services, service, record.data);
    } else if (record.type === 'SRV') {
      remember(targets, name, { host: record.data.target, port: record.data.port });
    } else if (record.type === 'TXT') {
      remember(texts, name, readTexts(record.data));
    } else if (record.type === 'A') {
      remember(addresses, name, [
        ...(updatedHosts.has(name) ? (addresses.get(name) ?? []) : []),
        record.data,
      ]);
      updatedHosts.add(name);
    }
  }

  const query = (questions: Question[]) => {
    const newQuestions = questions.filter(({ name, type }) => !scan.requested.has(`${type} ${name}`));
    for (const { name, type } of newQuestions) scan.requested.add(`${type} ${name}`);
    if (newQuestions.length > 0) mdns.query(newQuestions);
  };

  for (const [key, fullName] of services) {
    const target = targets.get(key);
    const txt = texts.get(key);
    const hostAddresses = target && addresses.get(target.host.toLowerCase());
    if (!target || !txt) {
      query([
        { name: fullName, type: 'SRV' },
        { name: fullName, type: 'TXT' },
      ]);
    } else if (!hostAddresses) {
      query([{ name: target.host, type: 'A' }]);
    } else {
      const name = fullName.slice(0, -`.${type}.local`.length);
      const service: MdnsService = { name, ...target, addresses: hostAddresses, txt };
      const report = JSON.stringify(service);
      if (scan.reported.get(key) === report) continue;
      scan.reported.set(key, report);
      scan.found(service);
    }
  }
}

function readTexts(data: string | Buffer | (string | Buffer)[]): Record<string, string> {
  const texts: Record<string, string> = {};
  for (const entry of [data].flat()) {
    const text = entry.toString();
    const at = text.indexOf('=');
    const key = at < 0 ? text : text.slice(0, at);
    if (key !== '' && !Object.hasOwn(texts, key)) texts[key] = at < 0 ? '' : text.slice(at + 1);
  }
  return texts;
}
