/*
 * Builds the simulated cloud: one router answers HTTP and HTTPS, and a Socket.IO server on the
 * HTTP port passes events to the handlers in socketEvents. The routes and event handlers share one
 * Cloud object, with its data file, journal and faults. Everything is wired up before the ports
 * open, and the demo account is prepared after that. Answers to requests wait until changed data
 * is saved.
 */
import { createServer } from 'node:http';
import { createServer as createSecureServer } from 'node:https';
import { join } from 'node:path';
import { Server as SocketServer } from 'socket.io';
import { DataFile } from '../dataFile.ts';
import type { Household } from '../householdRecords.ts';
import { createCertificate } from '../server/createCertificate.ts';
import { Faults } from '../server/faults.ts';
import { createRouter } from '../server/httpRouter.ts';
import { Journal } from '../server/journal.ts';
import { Listener } from '../server/listener.ts';
import type { Cloud } from './cloud.ts';
import { emptyCloudData } from './cloudData.ts';
import { cloudRoutes } from './cloudRoutes.ts';
import { demoAccount, prepareDemoAccount } from './demoAccount.ts';
import { DeviceLinks } from './deviceLinks.ts';
import { reportDevices } from './devices/reportDevices.ts';
import { socketEvents } from './socketEvents.ts';

export interface CloudOptions {
  /** The folder for the cloud's data file. */
  folder: string;
  host: string;
  /** The port for HTTP. The port for TLS is `SECURE_PORT_DISTANCE` higher. With 0, the system chooses both. */
  port: number;
  household: Household;
  /** Returns the home's time, which can be advanced. */
  now?: () => number;
  log: (line: string) => void;
}

const SECURE_PORT_DISTANCE = 443;

export async function startCloud(options: CloudOptions): Promise<Cloud> {
  const { folder, host, port, household, now = Date.now, log } = options;
  const data = new DataFile(join(folder, 'cloud.json'), emptyCloudData);
  const journal = new Journal();
  const faults = new Faults();
  const server = createServer();
  const listener = new Listener('The cloud', server, host, port);
  const certificate = await createCertificate(host);
  const secureServer = createSecureServer(certificate);
  // Port 0 must stay 0, so that the system chooses the TLS port too; adding the distance would ask
  // for port 443. Port 4500 gives 4943.
  const securePort = port && port + SECURE_PORT_DISTANCE;
  const secureListener = new Listener('The cloud', secureServer, host, securePort);
  const io = new SocketServer({ transports: ['websocket'], serveClient: false });

  const cloud: Cloud = {
    // A getter, because the port isn't known yet if the system is to choose it when the listener
    // opens.
    get url() {
      return `http://${host}:${listener.port}`;
    },
    get secureUrl() {
      return `https://${host}:${secureListener.port}`;
    },
    certificate: certificate.cert,
    data,
    devices: new DeviceLinks(),
    household,
    demoAccount,
    get storedAccount() {
      return data.value.accounts[0]!;
    },
    io,
    journal,
    faults,
    now,
    log,
    // Looks at the HTTP listener only, which is enough as long as both listeners are plugged in
    // and unplugged together.
    get connected() {
      return listener.isOpen;
    },
    async unplug() {
      await Promise.all([listener.unplug(), secureListener.unplug()]);
    },
    async plugIn() {
      await Promise.all([listener.plugIn(), secureListener.plugIn()]);
    },
    // Ends a freeze, cuts the sockets and closes both ports before it waits for the last save. A
    // caller can therefore delete the folder once this has resolved.
    async close() {
      faults.thaw();
      io.disconnectSockets(true);
      await cloud.unplug();
      await data.saved();
    },
  };

  const router = createRouter({
    routes: cloudRoutes,
    context: cloud,
    journal,
    faults,
    requiresJson: true,
    // Holds each answer back until the data is on disk, so that a client never sees a change
    // confirmed that a crash could still undo.
    beforeAnswer: () => data.saved(),
    onError: log,
  });
  for (const each of [server, secureServer])
    each.on('request', (request, response) => {
      // Node adds its own Date header only if none is set, so clients see the home's time even
      // after its clock was advanced.
      response.setHeader('Date', new Date(now()).toUTCString());
      router(request, response);
    });
  reportDevices(cloud);
  // The WebSocket server handles requests to its own path, and leaves all other requests to the router.
  io.attach(server);
  io.on('connection', (socket) => {
    socket.onAny(async (event: string, payload: unknown) => {
      // Recorded before faults and handlers, so the journal also lists events that are dropped,
      // unknown or malformed.
      journal.add({ via: 'socket', what: event, body: payload });
      const fault = await faults.applyTo(event);
      if (fault?.silent) return;
      try {
        // An event without a handler is only recorded. A handler throws if its payload doesn't
        // match the schema; the catch logs that, as nothing else would handle the rejection of
        // this async listener.
        socketEvents.get(event)?.(socket, payload, cloud, fault ?? {});
        await data.saved();
      } catch (error) {
        log(`${event}: ${(error as Error).stack}`);
      }
    });
  });

  await cloud.plugIn();
  await prepareDemoAccount(cloud);
  await data.saved();
  return cloud;
}
