import { randomBytes } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join, resolve } from 'node:path';
import { createBluetooth } from './bluetooth.ts';
import type { PhoneCalls, PhoneEvents, PhoneFacts, Position } from './calls.ts';
import { createCameraAndApps } from './cameraAndApps.ts';
import { openDeepLink } from './deepLink.ts';
import { openDocuments } from './documents.ts';
import { openIncoming } from './durableFiles.ts';
import { createFileServer } from './fileServer.ts';
import { createGuard } from './guard.ts';
import { createHosts, isLoopback } from './hosts.ts';
import { createHttp } from './http.ts';
import { openKeyValueFiles } from './keyValueFiles.ts';
import { createMdns } from './mdns.ts';
import {
  canReachHome,
  changeNetwork,
  type NetworkSettings,
  parseNetworkChange,
  readNetwork,
} from './network.ts';
import { createPageLinks, type PageSession } from './pageLinks.ts';
import { createPageServer } from './pageServer.ts';
import { ping } from './ping.ts';
import { createTcp } from './tcp.ts';
import { createUdp } from './udp.ts';
import { createWifi } from './wifi.ts';
import { withinNetwork } from './withinNetwork.ts';

export interface PhoneOptions {
  /** The page's port on 127.0.0.1. The default, 0, takes any free one. */
  port?: number;
  /** Contains everything that the app stores. Each phone needs a folder of its own. */
  folder: string;
  /** The phone's own address at home. On loopback, each phone needs a different one. */
  address?: string;
  /** The folder of the built app. */
  appFolder: string;
  /** Build settings that override those of the page. */
  settings?: Record<string, string>;
  /** The simulated home's `controlUrl`. The phone sends the requests in homeRequests.ts to this address. */
  home?: string;
  /** An additional certificate (PEM) to trust, such as that of the simulated cloud. */
  trusted?: string;
  network?: Partial<NetworkSettings>;
  /** Null if the position is unknown. The default is Berlin. */
  position?: Position | null;
  /** Answers the permission prompt for the location in advance. */
  locationPermission?: 'granted' | 'denied';
  facts?: Partial<PhoneFacts>;
  /** Package names of the other apps on the phone. */
  apps?: readonly string[];
}

export interface Phone {
  /** The address at which a browser opens the app. */
  url: string;
  /** The secret that a page needs to connect to the phone. Never log it. */
  token: string;
  readonly network: NetworkSettings;
  /** Changes the network as if the user had left the house or come home, and notifies the page. */
  setNetwork(change: Partial<NetworkSettings>): void;
  close(): Promise<void>;
}

const DEFAULT_ADDRESS = '127.0.10.2';
const BERLIN: Position = { latitude: 52.52, longitude: 13.405 };
/** The storage instance for secrets. Its files are in a separate folder. */
const SECRETS = 'secret';
const WRITE_TIMEOUT = 10_000;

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
    createHosts(address, mdns, () => wifi.boundNetwork),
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
    switchTo: (wifiName) => setNetwork({ type: 'wifi', wifiName }),
    disconnect: (isAffected) => sockets?.disconnect(isAffected),
  });

  const cameraAndApps = createCameraAndApps(options.apps ?? [], () => links.page);

  function networkState() {
    const { wifiName: _, returnsHome: __, hasBluetooth: ___, ...state } = network;
    return wifi.adjustState(state);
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
      ...cameraAndApps.calls,
      mdnsScan(type) {
        scans.add(type);
        return mdns.scan(type, (service) => {
          if (!wifi.boundNetwork && canReachHome(network)) page.mdnsFound(type, service);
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
        wifi.release(); // once the app is closed, nothing keeps the phone in a device's network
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
    if (!canReachHome(network)) sockets?.disconnect(() => true);
    if (network.type === 'none') requests?.disconnect();
    links.page?.networkChanged(networkState());
  }

  const controls: Record<string, (input: unknown) => unknown> = {
    network(input) {
      setNetwork(parseNetworkChange(input));
      return network;
    },
    ...cameraAndApps.controls,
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
        if (!Object.hasOwn(controls, name)) throw new Error(`The phone has no command "${name}"`);
        return controls[name]?.(input);
      },
      open: (request, response) => openDeepLink(request, response, links.page),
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
      // The page's last writes may still be in progress. A disk that hangs must not keep the phone from ending.
      const settled = Promise.all([stored, secrets, documents].map((files) => files.settle()));
      await Promise.race([settled, new Promise((done) => setTimeout(done, WRITE_TIMEOUT).unref())]);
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
      reject(new Error(`The phone cannot start: this machine has no address ${address}`)),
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
          ? new Error(`The phone cannot start: port ${port} is in use. Choose another one with --port.`)
          : error,
      ),
    );
    server.listen({ port, host: '127.0.0.1' }, () => done((server.address() as AddressInfo).port));
  });
}
