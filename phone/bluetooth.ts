/*
 * Finds a nearby device, connects to it and exchanges messages with it, one JSON object per line
 * over TCP. A scan fills the list from which a connection is chosen, and the open link then
 * carries numbered requests whose answers are matched by id. Setup statuses have no request and go
 * straight to the page. Disconnecting drops the link together with its proof, so the proof has to
 * be set again after each connection.
 */
import { createConnection, type Socket } from 'node:net';
import { createInterface } from 'node:readline';
import { z } from 'zod';
import type { PhoneCalls, PhoneEvents } from './calls.ts';
import { fetchFromHome } from './fetchFromHome.ts';
import { type BluetoothAnswer, homeEndpoints, type NearbyDevice } from './homeRequests.ts';

type BluetoothCalls = Pick<PhoneCalls, Extract<keyof PhoneCalls, `bluetooth${string}`>>;

interface BluetoothOptions {
  phoneAddress: string;
  /** The simulated home's `controlUrl`. */
  home: string | null;
  /**
   * Checked when scanning and connecting. Switching Bluetooth off doesn't end a link that is
   * already open.
   */
  isOn(): boolean;
}

/**
 * The first shape that fits wins, so a message with a numeric `provisioning` counts as a status
 * even if it also has an id.
 */
const answerSchema: z.ZodType<BluetoothAnswer> = z.union([
  z.object({ provisioning: z.number() }),
  z.object({ id: z.number(), error: z.string() }),
  z.object({ id: z.number(), answer: z.unknown() }),
]);

/** The keys are request ids. */
type PendingRequests = Map<number, { resolve(answer: unknown): void; reject(error: Error): void }>;

interface Link {
  request(message: object): Promise<unknown>;
  socket: Socket;
}

/** The phone's Bluetooth LE module for setting up new devices. It connects to one device at a time. */
export function createBluetooth(
  { phoneAddress, home, isOn }: BluetoothOptions,
  page: PhoneEvents,
): { calls: BluetoothCalls; close(): void } {
  let found: NearbyDevice[] = [];
  let proof: string | null = null;
  let link: Link | null = null;
  /** Counts disconnects, so that a connection attempt notices when it was cancelled in the meantime. */
  let disconnects = 0;

  // A device can close the connection itself, which leaves `link` set, so the socket's state has
  // to be checked as well.
  function requireLink(): Link {
    if (!link || link.socket.destroyed) throw new Error('No device is connected over Bluetooth');
    return link;
  }

  // Being async, it turns the error from `requireLink` into a rejection. Until a proof is set,
  // requests carry an empty one.
  const request = async (message: object) => requireLink().request({ ...message, proof: proof ?? '' });

  function disconnect() {
    disconnects++;
    link?.socket.destroy();
    link = null;
    proof = null;
  }

  return {
    calls: {
      async bluetoothPrepare() {
        found = [];
      },
      async bluetoothScan(prefix) {
        if (!isOn()) throw new Error('Bluetooth is switched off');
        const devices = home ? await fetchFromHome<NearbyDevice[]>(home, homeEndpoints.bluetooth) : [];
        found = devices.filter(({ name }) => name.startsWith(prefix));
        return found.map(({ name, serviceUuid }) => ({ name, serviceUuid }));
      },
      async bluetoothConnect(serviceUuid) {
        const device = found.find((one) => one.serviceUuid === serviceUuid);
        if (!device || !isOn()) throw new Error('The device is out of Bluetooth range');
        // Must come before the counter is read, as it raises the counter itself. From 0 it goes to
        // 1, which is remembered; a cancellation or another connection attempt while this one
        // opens makes it 2, and the new socket is closed.
        disconnect();
        const before = disconnects;
        const opened = await connect(device, phoneAddress, page.provisioning);
        if (disconnects !== before) {
          opened.socket.destroy();
          throw new Error('The Bluetooth connection was cancelled');
        }
        link = opened;
      },
      async bluetoothSetProof(given) {
        requireLink();
        proof = given;
      },
      async bluetoothProof() {
        requireLink();
        if (proof === null) throw new Error('The proof of possession has not been set');
        return proof;
      },
      bluetoothSend: async (endpoint, text) => String(await request({ ask: 'data', endpoint, text })),
      bluetoothNetworks: () => request({ ask: 'networks' }),
      async bluetoothProvision(ssid, password) {
        await request({ ask: 'provision', ssid, password });
      },
      async bluetoothDisconnect() {
        disconnect();
      },
    },
    close: disconnect,
  };
}

function connect(
  { address, port }: NearbyDevice,
  localAddress: string,
  onProvisioning: (status: number) => void,
): Promise<Link> {
  const pending: PendingRequests = new Map();
  const socket = createConnection({ host: address, port, localAddress });
  let lastId = 0;
  const lines = createInterface(socket);
  lines.on('error', () => {}); // already handled on the socket
  lines.on('line', (line) => {
    // One chunk of data can hold several lines, so more may follow after an invalid one has
    // destroyed the socket.
    if (socket.destroyed) return; // ignores lines that were still buffered
    const message = readAnswer(line);
    if (!message) return void socket.destroy(new Error('The device sent an invalid message over Bluetooth'));
    if ('provisioning' in message) return onProvisioning(message.provisioning);
    // An answer with an unknown id, or a second answer to the same request, finds no entry and is
    // ignored.
    const request = pending.get(message.id);
    pending.delete(message.id);
    if ('error' in message) request?.reject(new Error(message.error));
    else request?.resolve(message.answer);
  });
  return new Promise((resolve, reject) => {
    let error = new Error('The Bluetooth connection was lost');
    socket.on('error', (reason) => {
      error = reason; // reported by "close", which follows
    });
    socket.on('close', () => {
      // Has no effect once the connection has opened, since the promise is already resolved.
      // Requests still waiting are rejected below, so none hangs after a disconnect.
      reject(error);
      for (const request of pending.values()) request.reject(error);
      pending.clear();
    });
    socket.on('connect', () =>
      resolve({
        socket,
        request: (message) =>
          new Promise((answered, failed) => {
            // Ids start at 1 for each connection. The entry is stored before the message is
            // written, so that its answer finds it.
            const id = ++lastId;
            pending.set(id, { resolve: answered, reject: failed });
            socket.write(`${JSON.stringify({ ...message, id })}\n`);
          }),
      }),
    );
  });
}

/**
 * Returns undefined both for text that isn't JSON and for JSON of another shape, and the caller
 * then drops the connection.
 */
function readAnswer(line: string): BluetoothAnswer | undefined {
  try {
    return answerSchema.safeParse(JSON.parse(line)).data;
  } catch {
    return undefined; // not JSON
  }
}
