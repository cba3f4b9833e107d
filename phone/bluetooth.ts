import { createConnection, type Socket } from 'node:net';
import { createInterface } from 'node:readline';
import { z } from 'zod';
import { askHome } from './askHome.ts';
import type { PhoneCalls, PhoneEvents } from './calls.ts';
import { type AirDevice, type BluetoothAnswer, questions } from './homeQuestions.ts';

type BluetoothCalls = Pick<PhoneCalls, Extract<keyof PhoneCalls, `bluetooth${string}`>>;

interface BluetoothOptions {
  phoneAddress: string;
  /** Control address of the simulated home. */
  home: string | null;
  isOn(): boolean;
}

const answerSchema: z.ZodType<BluetoothAnswer> = z.union([
  z.object({ provisioning: z.number() }),
  z.object({ id: z.number(), error: z.string() }),
  z.object({ id: z.number(), answer: z.unknown() }),
]);

/** What waits for the device's answer, by the number of the question. */
type Waiting = Map<number, { resolve(answer: unknown): void; reject(error: Error): void }>;

interface Link {
  ask(question: object): Promise<unknown>;
  socket: Socket;
}

/** The phone's module that sets up new devices over Bluetooth LE; it holds one device at a time. */
export function createBluetooth(
  { phoneAddress, home, isOn }: BluetoothOptions,
  tell: PhoneEvents,
): { calls: BluetoothCalls; close(): void } {
  let found: AirDevice[] = [];
  let proof: string | null = null;
  let link: Link | null = null;
  /** Counts what ends a connection, so that one still on its way ends too. */
  let ends = 0;

  function present(): Link {
    if (!link || link.socket.destroyed) throw new Error('No device is connected over Bluetooth');
    return link;
  }

  const ask = async (question: object) => present().ask({ ...question, proof: proof ?? '' });

  function disconnect() {
    ends++;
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
        const devices = home ? await askHome<AirDevice[]>(home, questions.bluetooth) : [];
        found = devices.filter(({ name }) => name.startsWith(prefix));
        return found.map(({ name, serviceUuid }) => ({ name, serviceUuid }));
      },
      async bluetoothConnect(serviceUuid) {
        const device = found.find((one) => one.serviceUuid === serviceUuid);
        if (!device || !isOn()) throw new Error('The device is out of reach');
        disconnect();
        const before = ends;
        const opened = await connect(device, phoneAddress, tell.provisioning);
        if (ends !== before) {
          opened.socket.destroy();
          throw new Error('The connection over Bluetooth is no longer wanted');
        }
        link = opened;
      },
      async bluetoothSetProof(given) {
        present();
        proof = given;
      },
      async bluetoothProof() {
        present();
        if (proof === null) throw new Error('There is no proof of possession');
        return proof;
      },
      bluetoothSend: async (endpoint, text) => String(await ask({ ask: 'data', endpoint, text })),
      bluetoothNetworks: () => ask({ ask: 'networks' }),
      async bluetoothProvision(ssid, password) {
        await ask({ ask: 'provision', ssid, password });
      },
      async bluetoothDisconnect() {
        disconnect();
      },
    },
    close: disconnect,
  };
}

function connect(
  { address, port }: AirDevice,
  localAddress: string,
  onProvisioning: (status: number) => void,
): Promise<Link> {
  const waiting: Waiting = new Map();
  const socket = createConnection({ host: address, port, localAddress });
  let lastId = 0;
  const lines = createInterface(socket);
  lines.on('error', () => {}); // it repeats the socket's own
  lines.on('line', (line) => {
    if (socket.destroyed) return; // lines that came with the last one
    const said = readAnswer(line);
    if (!said) return void socket.destroy(new Error('The device says what no phone understands'));
    if ('provisioning' in said) return onProvisioning(said.provisioning);
    const asker = waiting.get(said.id);
    waiting.delete(said.id);
    if ('error' in said) asker?.reject(new Error(said.error));
    else asker?.resolve(said.answer);
  });
  return new Promise((resolve, reject) => {
    let error = new Error('The connection over Bluetooth was lost');
    socket.on('error', (reason) => {
      error = reason; // "close" follows
    });
    socket.on('close', () => {
      reject(error);
      for (const asker of waiting.values()) asker.reject(error);
      waiting.clear();
    });
    socket.on('connect', () =>
      resolve({
        socket,
        ask: (question) =>
          new Promise((answered, failed) => {
            const id = ++lastId;
            waiting.set(id, { resolve: answered, reject: failed });
            socket.write(`${JSON.stringify({ ...question, id })}\n`);
          }),
      }),
    );
  });
}

function readAnswer(line: string): BluetoothAnswer | undefined {
  try {
    return answerSchema.safeParse(JSON.parse(line)).data;
  } catch {
    return undefined; // no JSON
  }
}
