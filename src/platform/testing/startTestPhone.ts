import { randomInt } from 'node:crypto';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { WebSocket } from 'ws';
import { type Phone, type PhoneOptions, startPhone } from '../../../phone/startPhone';
import { keepPhoneLink } from '../keepPhoneLink';
import { type PhoneChannel, phoneLink } from '../phoneLink';

export interface TestPhone extends Phone {
  folder: string;
  /** The phone's own loopback address, to which the test's devices connect. */
  address: string;
  /** Ends the phone, so that the page loses its connection. */
  stop(): Promise<void>;
  /** Starts a new phone with the same folder and address. The page reconnects automatically. */
  restart(): Promise<void>;
}

/**
 * Starts a real phone for a test in Node, with a temporary folder and a loopback address that no other test uses.
 * Everything that `src/platform/` does goes to this phone over a WebSocket. Call `close()` at the end.
 */
export async function startTestPhone(options: Partial<PhoneOptions> = {}): Promise<TestPhone> {
  const folder = options.folder ?? (await mkdtemp(join(tmpdir(), 'phone-')));
  const address = options.address ?? `127.${randomInt(100, 200)}.${randomInt(256)}.${randomInt(1, 255)}`;
  const start = () => startPhone({ appFolder: folder, ...options, folder, address });
  let phone: Phone | null = await start();
  const running = () => {
    if (!phone) throw new Error('The phone is stopped');
    return phone;
  };

  const page = String(randomInt(2 ** 40));
  const stopLink = keepPhoneLink((isReturning) => openChannel(running(), page, isReturning));
  await connected();

  return {
    folder,
    address,
    get url() {
      return running().url;
    },
    get token() {
      return running().token;
    },
    get network() {
      return running().network;
    },
    setNetwork: (change) => running().setNetwork(change),
    async stop() {
      const stopping = phone;
      phone = null;
      await stopping?.close();
    },
    async restart() {
      await phone?.close();
      phone = await start();
      await connected();
    },
    async close() {
      stopLink();
      await phone?.close();
      // Retries, because the phone may still be writing a file.
      if (!options.folder) await rm(folder, { recursive: true, force: true, maxRetries: 5 });
    },
  };
}

/** Opens a connection to the phone as a page in a browser does, with the same headers. */
export async function openChannel(
  { url, token }: Pick<Phone, 'url' | 'token'>,
  page: string,
  isReturning = false,
): Promise<PhoneChannel> {
  const address = new URL(
    `/phone?page=${page}${isReturning ? '&returning' : ''}`,
    url.replace(/^http/, 'ws'),
  );
  const socket = new WebSocket(address, ['phone', token], { origin: new URL(url).origin });
  const early: Buffer[] = [];
  const keep = (message: Buffer) => early.push(message);
  socket.on('message', keep);
  await new Promise((resolve, reject) => {
    socket.once('open', resolve);
    socket.once('error', reject);
  });
  socket.on('error', () => {}); // handled by "close", which follows
  return {
    send: (message) => socket.send(message),
    onMessage(handler) {
      // Converts the message to plain bytes, as a browser delivers them.
      const take = (message: Buffer) =>
        handler(new Uint8Array(message.buffer, message.byteOffset, message.byteLength));
      socket.off('message', keep);
      for (const message of early.splice(0)) take(message);
      socket.on('message', take);
    },
    onClose: (handler) => socket.on('close', handler),
    close: () => socket.close(),
  };
}

function connected(): Promise<void> {
  if (phoneLink.state === 'connected') return Promise.resolve();
  return new Promise((resolve) => {
    const stop = phoneLink.onStateChange((state) => {
      if (state !== 'connected') return;
      stop();
      resolve();
    });
  });
}
