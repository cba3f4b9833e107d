/*
 * Times the encrypted link between the page and a device in two ways. For the delay of single
 * messages, a TCP server in this process plays the device: it decrypts what the page sends, notes
 * the delay and answers. For the throughput, the page works through batches of a fixed text
 * without this server, and Node's cipher handles the same text. Both use one random key, which is
 * passed to the page.
 */
import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import { once } from 'node:events';
import { type AddressInfo, createServer } from 'node:net';
import { CipherChain } from '../../simulated-home/devices/cipher.ts';
import { encodeFrame, FrameReader, FrameType } from '../../simulated-home/devices/frames.ts';
import type { Bench, Row } from './bench.ts';

const DEVICE = '127.0.20.201';
const COUNT = 300;
const PAUSE = 5;

const success = '{"type":"success"}';
const aesKey = randomBytes(16).toString('hex');

/** Measures the time from `send` in the page until a device has decrypted the message. */
export async function sendToDevice({ page }: Bench): Promise<Row[]> {
  const times: number[] = [];
  const server = createServer((socket) => {
    const reader = new FrameReader();
    // Each connection gets its own pair of chains, one for each direction, so that answers don't
    // disturb the decryption of incoming messages.
    const chain = new CipherChain(aesKey, Buffer.alloc(16));
    const answers = new CipherChain(aesKey, Buffer.alloc(16));
    socket.on('data', (chunk) => {
      // TCP doesn't keep the borders of messages, so one chunk can complete several frames or
      // none.
      for (const { payload } of reader.push(chunk)) {
        const { sentAt } = JSON.parse(chain.decrypt(payload));
        // Both clocks must count from the same moment, so the time origin is added. If the sum is
        // 5002.5 and `sentAt` is 5000, the delay is 2.5 ms.
        times.push(performance.timeOrigin + performance.now() - sentAt);
        socket.write(encodeFrame(FrameType.encrypted, answers.encrypt(success)));
      }
    });
  });
  server.listen(0, DEVICE);
  await once(server, 'listening');
  const { port } = server.address() as AddressInfo;
  await page.evaluate(
    ([host, port, key, count, pause]) => window.benchPage.sendStates(host, port, key, count, pause),
    [DEVICE, port, aesKey, COUNT, PAUSE] as const,
  );
  server.close();
  return [{ name: 'send to device, decrypted', values: times, limits: [2, 5] }];
}

const BATCHES = 40;
const BATCH_SIZE = 1000;
const text = '{"type":"request","status":"on","brightness":{"percentage":50},"ts":1767225600000}';

/**
 * Measures how long the page takes to encrypt, pack, unpack and decrypt messages. For comparison, also measures Node's
 * own cipher with the same bytes.
 */
export async function packets({ page }: Bench): Promise<Row[]> {
  const times = await page.evaluate(
    ([text, key, batches, size]) => window.benchPage.packetTimes(text, key, batches, size),
    [text, aesKey, BATCHES, BATCH_SIZE] as const,
  );
  return [
    { name: '1000 packets, Node cipher', values: Array.from({ length: BATCHES }, nodeTime) },
    // The limit of 50 ms corresponds to 20,000 packets per second.
    { name: '1000 packets, page', values: times, limits: [50, 50] },
  ];
}

function nodeTime(): number {
  const key = Buffer.from(aesKey, 'hex');
  // Without automatic padding, the length must be a multiple of 16 bytes, or `final` throws. The
  // text's 82 characters are filled up with spaces to 96, which is six blocks.
  const bytes = Buffer.from(text.padEnd(96));
  const iv = Buffer.alloc(16);
  const start = performance.now();
  for (let i = 0; i < BATCH_SIZE; i++) {
    const cipher = createCipheriv('aes-128-cbc', key, iv).setAutoPadding(false);
    const encrypted = Buffer.concat([cipher.update(bytes), cipher.final()]);
    const decipher = createDecipheriv('aes-128-cbc', key, iv).setAutoPadding(false);
    Buffer.concat([decipher.update(encrypted), decipher.final()]);
  }
  return performance.now() - start;
}
