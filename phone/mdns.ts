import type { Answer, Question } from 'dns-packet';
import createMulticastDns, { type MulticastDNS } from 'multicast-dns';
import type { MdnsService } from './calls.ts';

/** Questions go out again after these milliseconds, and then at the last distance: packets get lost. */
const REPEAT_AFTER = [250, 1000, 2000, 4000, 8000];
/** More names than any home has, and all that a search remembers of each kind. */
const MOST_NAMES = 500;
const HOST_ANSWER_LIMIT = 2000;

export interface Mdns {
  /** Looks for a type such as "_pmrrest._tcp" afresh; every service found is told once. */
  scan(type: string, found: (service: MdnsService) => void): Promise<void>;
  stop(type: string): void;
  /** Address of a host such as "lamp.local", or null when it does not answer. */
  lookUp(host: string): Promise<string | null>;
  close(): Promise<void>;
}

interface Scan {
  found(service: MdnsService): void;
  /** What was told of each service, to tell it again only when it changed. */
  told: Map<string, string>;
  records: Records;
  /** What was asked about single services since the last question to all, so that an answer without an end starts no storm. */
  asked: Set<string>;
  timer?: NodeJS.Timeout;
}

/** Multicast DNS on one of the machine's own interfaces, opened when it is first needed. */
export function createMdns(interfaceAddress: string): Mdns {
  let opening: Promise<MulticastDNS> | null = null;
  const scans = new Map<string, Scan>();
  const hostQuestions = new Set<(answers: Answer[]) => void>();

  function open(): Promise<MulticastDNS> {
    opening ??= new Promise((resolve, reject) => {
      // Bound to every address: a socket bound to one of them hears no multicast.
      const mdns = createMulticastDns({ interface: interfaceAddress, bind: '0.0.0.0' });
      mdns.once('ready', () => resolve(mdns));
      mdns.on('error', (error) => {
        opening = null;
        mdns.destroy();
        reject(new Error(`Services at home can't be looked for: ${error.message}`));
      });
      mdns.on('response', ({ answers, additionals }) => {
        const all = [...answers, ...additionals];
        for (const take of hostQuestions) take(all);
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
      const scan: Scan = { found, told: new Map(), records: createRecords(), asked: new Set() };
      scans.set(type, scan);
      const mdns = await open();
      const ask = (round: number) => {
        if (scans.get(type) !== scan) return;
        mdns.query([{ name: `${type}.local`, type: 'PTR' }]);
        if (round < REPEAT_AFTER.length) scan.asked.clear();
        scan.timer = setTimeout(ask, REPEAT_AFTER[round] ?? REPEAT_AFTER.at(-1), round + 1);
      };
      ask(0);
    },
    stop,
    async lookUp(host) {
      const mdns = await open();
      return new Promise((resolve) => {
        const finish = (address: string | null) => {
          hostQuestions.delete(take);
          clearTimeout(limit);
          clearInterval(repeat);
          resolve(address);
        };
        const take = (answers: Answer[]) => {
          const answer = answers.find((record) => record.type === 'A' && isSameName(record.name, host));
          if (answer?.type === 'A') finish(answer.data);
        };
        const ask = () => mdns.query([{ name: host, type: 'A' }]);
        const limit = setTimeout(finish, HOST_ANSWER_LIMIT, null);
        const repeat = setInterval(ask, 500);
        hostQuestions.add(take);
        ask();
      });
    },
    async close() {
      for (const type of [...scans.keys()]) stop(type);
      const mdns = await opening?.catch(() => null); // it never opened
      if (mdns) await new Promise<void>((resolve) => mdns.destroy(resolve));
    },
  };
}

/** What the answers of one scan have said so far; names in lower case. */
interface Records {
  services: Map<string, string>;
  places: Map<string, { host: string; port: number }>;
  texts: Map<string, Record<string, string>>;
  addresses: Map<string, string[]>;
}

const createRecords = (): Records => ({
  services: new Map(),
  places: new Map(),
  texts: new Map(),
  addresses: new Map(),
});

const isSameName = (a: string, b: string) => a.toLowerCase() === b.toLowerCase();

function remember<T>(map: Map<string, T>, name: string, value: T): void {
  if (map.size < MOST_NAMES || map.has(name)) map.set(name, value);
}

function readAnswers(mdns: MulticastDNS, type: string, scan: Scan, answers: Answer[]) {
  const { services, places, texts, addresses } = scan.records;
  const named = new Set<string>(); // hosts whose addresses this packet lists afresh
  for (const record of answers) {
    const name = record.name.toLowerCase();
    if (record.type === 'PTR' && isSameName(record.name, `${type}.local`)) {
      const service = record.data.toLowerCase();
      if (record.ttl === 0) {
        // It says goodbye: should it come back, that is news.
        services.delete(service);
        scan.told.delete(service);
      } else remember(services, service, record.data);
    } else if (record.type === 'SRV') {
      remember(places, name, { host: record.data.target, port: record.data.port });
    } else if (record.type === 'TXT') {
      remember(texts, name, readTexts(record.data));
    } else if (record.type === 'A') {
      remember(addresses, name, [...(named.has(name) ? (addresses.get(name) ?? []) : []), record.data]);
      named.add(name);
    }
  }

  const ask = (questions: Question[]) => {
    const news = questions.filter(({ name, type }) => !scan.asked.has(`${type} ${name}`));
    for (const { name, type } of news) scan.asked.add(`${type} ${name}`);
    if (news.length > 0) mdns.query(news);
  };

  for (const [key, fullName] of services) {
    const place = places.get(key);
    const txt = texts.get(key);
    const hostAddresses = place && addresses.get(place.host.toLowerCase());
    if (!place || !txt) {
      ask([
        { name: fullName, type: 'SRV' },
        { name: fullName, type: 'TXT' },
      ]);
    } else if (!hostAddresses) {
      ask([{ name: place.host, type: 'A' }]);
    } else {
      const name = fullName.slice(0, -`.${type}.local`.length);
      const service: MdnsService = { name, ...place, addresses: hostAddresses, txt };
      const telling = JSON.stringify(service);
      if (scan.told.get(key) === telling) continue;
      scan.told.set(key, telling);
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
