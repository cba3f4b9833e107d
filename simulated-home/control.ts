import { randomBytes } from 'node:crypto';
import { rm, writeFile } from 'node:fs/promises';
import { createServer } from 'node:http';
import { join } from 'node:path';
import type { Socket } from 'socket.io';
import { type ReachableAnswer, reachablePath } from '../phone/homeRequests.ts';
import { isLoopback } from '../phone/hosts.ts';
import { withFirmware } from './cloud/devices/firmwareRoutes.ts';
import { loseChannel } from './cloud/loseChannel.ts';
import { firmwareControl } from './firmwareControl.ts';
import type { Home } from './home.ts';
import type { NewDevice } from './household.ts';
import { type Fault, Faults } from './server/faults.ts';
import { createRouter, HttpError, type Request, type Route } from './server/httpRouter.ts';
import { Journal, type JournalEntry } from './server/journal.ts';
import { Listener } from './server/listener.ts';
import { wirelessControl, wirelessQuestions } from './wireless/wirelessRoutes.ts';

/** The command line's access to a running home. Stored in a file that only its owner can read. */
export interface ControlTicket {
  url: string;
  token: string;
}

export const ticketPath = (folder: string) => join(folder, 'control.json');

/** Anything that can be disconnected, frozen and inspected: a device, its links at home, or the cloud. */
interface Controllable {
  readonly connected: boolean;
  readonly faults: Faults;
  readonly journal: Journal;
  plugIn(): Promise<void>;
  unplug(): Promise<void>;
}

const findThing = (home: Home, name = ''): Controllable => {
  if (name === 'cloud') return home.cloud;
  const [, nameAtHome] = /^(.+) at home$/.exec(name) ?? [];
  try {
    return nameAtHome ? home.device(nameAtHome).atHome : home.device(name);
  } catch (error) {
    throw new HttpError(404, (error as Error).message);
  }
};

/** Names of fields whose values must not appear on the screen. */
const SECRETS = /^(password|oldPassword|newPassword|accessToken|access_token|accountToken|aesKey|aes_key)$/;

const hideToken = (value: unknown) =>
  typeof value === 'string' ? value.replace(/([?&]token=)[^&]+/g, '$1…') : value;

const withoutSecrets = ({ headers: _headers, ...entry }: JournalEntry): unknown =>
  JSON.parse(JSON.stringify(entry, (name, value) => (SECRETS.test(name) ? '…' : hideToken(value))));

/** Actions on a device or the cloud, by their names on the command line. */
const ACTIONS: Record<string, (thing: Controllable, body: unknown) => unknown> = {
  on: (thing) => thing.plugIn(),
  off: (thing) => thing.unplug(),
  freeze: (thing) => thing.faults.freeze(),
  thaw: (thing) => thing.faults.thaw(),
  fault: (thing, body) => thing.faults.add(body as Fault),
  heal: (thing) => thing.faults.clear(),
  deafen(thing, body) {
    const { port } = (body ?? {}) as { port?: unknown };
    if (!('io' in thing)) throw new HttpError(400, '"deafen" only works for the cloud');
    if (!port) throw new HttpError(400, 'Add the port of the phone, such as port=4600');
    const isAtPort = ({ handshake }: Socket) => handshake.headers.origin?.endsWith(`:${port}`);
    const open = [...(thing as Home['cloud']).io.sockets.sockets.values()].filter(isAtPort);
    if (open.length === 0) throw new HttpError(400, `No app is open at port ${port}`);
    for (const channel of open) loseChannel(channel);
  },
  set(thing, body) {
    if (!('change' in thing)) throw new HttpError(400, '"set" only works for devices');
    (thing as ReturnType<Home['device']>).change(body as Record<string, unknown>);
  },
  move(thing, body) {
    const { address } = body as { address?: unknown };
    if (!('move' in thing) || typeof address !== 'string' || !isLoopback(address))
      throw new HttpError(400, '"move" needs a device and a loopback address, such as address=127.0.20.99');
    return (thing as ReturnType<Home['device']>).move(address);
  },
};

function reachable({ params }: Request, home: Home) {
  const host = params.host!.toLowerCase().replace(/\.local$/, '');
  const device = home.devices.find(({ address, hostName }) =>
    [address, hostName.toLowerCase()].includes(host),
  );
  const thing = device ?? (new URL(home.cloud.url).hostname === host ? home.cloud : null);
  const answer: ReachableAnswer = {
    reachable: !!thing?.connected && !thing.faults.isFrozen,
    isDevice: device !== undefined,
  };
  return { json: answer };
}

const routes: readonly Route<Home>[] = [
  ...firmwareControl,
  ...wirelessControl,
  {
    method: 'GET',
    path: '/home',
    handle: (_request, { devices, clock }) => ({
      json: {
        time: clock.now(),
        devices: devices.map(({ name, deviceId, address, connected, state, musicColor }) => ({
          name,
          deviceId,
          address,
          connected,
          state: musicColor ? { ...state, musicColor } : state,
        })),
      },
    }),
  },
  {
    method: 'GET',
    path: '/things/:name/received',
    handle: ({ params, query }, home) => ({
      json: findThing(home, params.name)
        .journal.list(query.get('what') ?? undefined)
        .map(withoutSecrets),
    }),
  },
  {
    method: 'POST',
    path: '/things/:name/:action',
    async handle({ params, body }, home) {
      const act = Object.hasOwn(ACTIONS, params.action!) && ACTIONS[params.action!];
      if (!act) throw new HttpError(404, `Unknown action "${params.action}"`);
      await act(findThing(home, params.name), body);
      return { json: {} };
    },
  },
  {
    method: 'POST',
    path: '/devices',
    async handle({ body }, home) {
      const { name, productId, hardwareRevision = 3, firmwareVersion } = body as NewDevice;
      if (!name || home.devices.some((device) => device.name === name))
        throw new HttpError(400, `A new device needs a unique name, not "${name ?? ''}"`);
      const record = { name, productId, hardwareRevision: `${hardwareRevision}`, firmwareVersion };
      const { deviceId, address } = await home
        .addDevice(withFirmware(home.cloud, record))
        .catch((error: Error) => {
          throw new HttpError(400, error.message);
        });
      return { json: { deviceId, address } };
    },
  },
  {
    method: 'POST',
    path: '/clock',
    handle({ body }, { clock }) {
      const { advance } = (body ?? {}) as { advance?: number };
      if (typeof advance !== 'number' || !(advance >= 0)) {
        throw new HttpError(400, 'The clock only moves forward, by a number of milliseconds');
      }
      clock.advance(advance);
      return { json: { time: clock.now() } };
    },
  },
];

/**
 * Starts the server that controls the home. Phones can send their requests without a token. All other requests need the
 * token that is stored in the home's folder.
 */
export async function startControl(
  home: Home,
  { folder, host, port }: { folder: string; host: string; port: number },
): Promise<{ url: string; close(): Promise<void> }> {
  const token = randomBytes(16).toString('hex');
  const router = createRouter<Home>({
    routes: [
      { method: 'GET', path: decodeURIComponent(reachablePath(':host')), handle: reachable },
      ...wirelessQuestions,
      ...routes.map(
        ({ handle, ...route }): Route<Home> => ({
          ...route,
          handle(request, context) {
            if (request.headers['x-home-token'] !== token)
              throw new HttpError(403, 'The token is missing or wrong');
            return handle(request, context);
          },
        }),
      ),
    ],
    context: home,
    journal: new Journal(),
    faults: new Faults(),
    onError: (message) => console.error(message),
  });
  const listener = new Listener('The control of the home', createServer(router), host, port);
  await listener.plugIn();
  const ticket: ControlTicket = { url: `http://${host}:${listener.port}`, token };
  await writeFile(ticketPath(folder), JSON.stringify(ticket), { mode: 0o600 });
  return {
    url: ticket.url,
    async close() {
      await listener.unplug();
      await rm(ticketPath(folder), { force: true });
    },
  };
}
