import { randomBytes } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join, resolve } from 'node:path';
import { createBluetooth } from './bluetooth.ts';
import type { PhoneCalls, PhoneEvents, PhoneFacts, Position } from './calls.ts';
import { openDocuments } from './documents.ts';
import { openDoor } from './door.ts';
import { openIncoming } from './durableFiles.ts';
import { createFileServer } from './fileServer.ts';
import { createGuard } from './guard.ts';
import { createHosts, isLoopback } from './hosts.ts';
import { createHttp } from './http.ts';
import { openKeyValueFiles } from './keyValueFiles.ts';
import { createMdns } from './mdns.ts';
import {
  changeNetwork,
  leadsHome,
  type NetworkSettings,
  parseNetworkChange,
  readNetwork,
} from './network.ts';
import { createPageLinks, type PageSession } from './pageLinks.ts';
import { createPageServer } from './pageServer.ts';
import { ping } from './ping.ts';
import { createSurroundings } from './surroundings.ts';
import { createTcp } from './tcp.ts';
import { createUdp } from './udp.ts';
import { createWifi } from './wifi.ts';
import { withinNetwork } from './withinNetwork.ts';

export interface PhoneOptions {
  /** Port of the page on 127.0.0.1; 0 or absent takes any free one. */
  port?: number;
  /** Where the phone keeps all that the app stores. Every phone has a folder of its own. */
  folder: string;
  /** The phone's own address at home. On loopback every phone takes another one. */
  address?: string;
  /** The built app. */
  appFolder: string;
  /** Build settings that this phone's page takes in place of its own. */
  settings?: Record<string, string>;
  /** Control address of the simulated home, which answers for its devices (homeQuestions.ts). */
  home?: string;
  /** A certificate (PEM) that the phone trusts besides the well-known ones, such as that of the simulated cloud. */
  trusted?: string;
  network?: Partial<NetworkSettings>;
  /** Where the phone is; null when it cannot tell. Without it the phone is in Berlin. */
  position?: Position | null;
  /** Answers the question for the phone's position in the user's place. */
  locationPermission?: 'granted' | 'denied';
  facts?: Partial<PhoneFacts>;
  /** Packages of the other apps on the phone. */
  apps?: readonly string[];
}

export interface Phone {
  /** The address to open. */
  url: string;
  /** What a page must show to hold the phone. Never log it. */
  token: string;
  readonly network: NetworkSettings;
  /** Changes network state or Wi-Fi name as if the user had walked out of the door; the page is told. */
  setNetwork(change: Partial<NetworkSettings>): void;
  close(): Promise<void>;
}

const DEFAULT_ADDRESS = '127.0.10.2';
const BERLIN: Position = { latitude: 52.52, longitude: 13.405 };
/** The secrets are one more instance, in a folder of their own. */
const SECRETS = 'secret';
const LONGEST_WRITE = 10_000;

export async function startPhone(options: PhoneOptions): Promise<Phone> {
  await checkAddress(options.address ?? DEFAULT_ADDRESS);
  const server = createServer();
  const port = await listen(server, options.port ?? 0);
  try {
    return await openPhone(options, server, port);
  } catch (error) {
    server.close();
    throw error;
  }
}

async function openPhone(options: PhoneOptions, server: Server, port: number): Promise<Phone> {
  const { address = DEFAULT_ADDRESS, home = null, position = BERLIN } = options;
  const url = `http://127.0.0.1:${port}/`;
  const token = randomBytes(24).toString('base64url');

  const folder = resolve(options.folder);
  const documentsFolder = join(folder, 'documents');
  const incoming = await openIncoming(join(folder, 'incoming'));
  const [stored, secrets, documents] = await Promise.all([
    openKeyValueFiles(join(folder, 'storage'), incoming),
    openKeyValueFiles(join(folder, 'secrets'), incoming),
    openDocuments(documentsFolder, incoming),
  ]);

  if (options.locationPermission)
    await stored.set('permissions', 'location', Buffer.from(options.locationPermission));

  const facts = { ...readFacts(), ...options.facts };
  const mdns = createMdns(isLoopback(address) ? '127.0.0.1' : address);
  const hosts = withinNetwork(
    createHosts(address, mdns, () => wifi.away),
    { home, getNetwork: () => network },
  );
  let network: NetworkSettings = { ...readNetwork(address), ...options.network };
  let sockets: ReturnType<typeof createTcp> | null = null;
  let requests: ReturnType<typeof createHttp> | null = null;
  const wifi = createWifi({
    home,
    get network() {
      return network;
    },
    enter: (wifiName) => setNetwork({ type: 'wifi', wifiName }),
    cut: (isCut) => sockets?.cut(isCut),
  });

  const surroundings = createSurroundings(options.apps ?? [], () => links.page);

  function networkState() {
    const { wifiName: _, returnsHome: __, hasBluetooth: ___, ...state } = network;
    return wifi.describe(state);
  }

  function openSession(page: PhoneEvents): PageSession {
    const tcp = createTcp(address, hosts, page);
    sockets = tcp;
    const bluetooth = createBluetooth(
      { phoneAddress: address, home, isOn: () => network.hasBluetooth },
      page,
    );
    const udp = createUdp(address, hosts, page);
    const { trusted } = options;
    const http = createHttp({ phoneAddress: address, hosts, trusted }, documents, incoming, page);
    requests = http;
    const fileServer = createFileServer(address, documents);
    const scans = new Set<string>();
    const calls: PhoneCalls = {
      ...tcp.calls,
      ...udp.calls,
      ...http.calls,
      ...wifi.calls,
      ...bluetooth.calls,
      ...fileServer.calls,
      ...surroundings.calls,
      mdnsScan(type) {
        scans.add(type);
        return mdns.scan(type, (service) => {
          if (!wifi.away && leadsHome(network)) page.mdnsFound(type, service);
        });
      },
      async mdnsStop(type) {
        scans.delete(type);
        mdns.stop(type);
      },
      networkState: async () => networkState(),
      lookUpHost: hosts.lookUp,
      position: async () => position,
      ping: (host, timeout) => ping(host, timeout, { hosts, home }),
      storageGet: stored.get,
      storageSet: stored.set,
      storageRemove: stored.remove,
      secretGet: (key) => secrets.get(SECRETS, key),
      secretSet: (key, value) => secrets.set(SECRETS, key, value),
      secretRemove: (key) => secrets.remove(SECRETS, key),
      fileExists: documents.exists,
      fileRead: documents.read,
      fileWrite: documents.write,
      fileAppend: documents.append,
      fileRename: documents.rename,
      fileDelete: documents.delete,
      facts: async () => facts,
    };
    return {
      calls,
      close() {
        tcp.close();
        udp.close();
        http.close();
        bluetooth.close();
        wifi.release(); // as when an app ends that held the phone in a device's network
        fileServer.close();
        for (const type of scans) mdns.stop(type);
      },
    };
  }

  const guard = createGuard(token);
  const lastPage = {
    name: (await stored.get('phone', 'last-page'))?.toString() ?? null,
    keep: (name: string) => stored.set('phone', 'last-page', Buffer.from(name)),
  };
  const links = createPageLinks(guard, lastPage, openSession);

  function setNetwork(change: Partial<NetworkSettings>) {
    network = changeNetwork(network, change, address);
    if (!leadsHome(network)) sockets?.cut(() => true);
    if (network.type === 'none') requests?.cut();
    links.page?.networkChanged(networkState());
  }

  const controls: Record<string, (input: unknown) => unknown> = {
    network(input) {
      setNetwork(parseNetworkChange(input));
      return network;
    },
    ...surroundings.controls,
  };

  server.on('upgrade', links.upgrade);
  server.on(
    'request',
    createPageServer({
      appFolder: resolve(options.appFolder),
      documentsFolder,
      documents,
      guard,
      token,
      settings: options.settings ?? {},
      control(name, input) {
        if (!Object.hasOwn(controls, name)) throw new Error(`This phone has no "${name}" to change`);
        return controls[name]?.(input);
      },
      open: (request, response) => openDoor(request, response, links.page),
    }),
  );

  return {
    url,
    token,
    get network() {
      return network;
    },
    setNetwork,
    async close() {
      const closed = new Promise((done) => server.close(done));
      await links.close();
      wifi.close();
      server.closeAllConnections();
      await Promise.all([closed, mdns.close()]);
      // What the page has stored last is still on its way to the disk, which may never answer.
      const settled = Promise.all([stored, secrets, documents].map((files) => files.settle()));
      await Promise.race([settled, new Promise((done) => setTimeout(done, LONGEST_WRITE).unref())]);
    },
  };
}

function readFacts(): PhoneFacts {
  const { version } = JSON.parse(readFileSync(new URL('../package.json', import.meta.url), 'utf8'));
  return {
    appVersion: version,
    buildNumber: '1',
    bundleId: 'com.pelmora.tovra',
    isEmulator: false,
    hasCamera: true,
  };
}

async function checkAddress(address: string): Promise<void> {
  const probe = createServer();
  await new Promise<void>((done, reject) => {
    probe.once('error', () =>
      reject(new Error(`This machine has no address ${address} for the phone to live on`)),
    );
    probe.listen({ port: 0, host: address }, done);
  });
  await new Promise((done) => probe.close(done));
}

function listen(server: Server, port: number): Promise<number> {
  return new Promise((done, reject) => {
    server.once('error', (error: NodeJS.ErrnoException) =>
      reject(
        error.code === 'EADDRINUSE'
          ? new Error(`Port ${port} is taken by another program; choose another port for the phone`)
          : error,
      ),
    );
    server.listen({ port, host: '127.0.0.1' }, () => done((server.address() as AddressInfo).port));
  });
}
