import { once } from 'node:events';
import { type AddressInfo, connect, createServer } from 'node:net';
import { setTimeout as wait } from 'node:timers/promises';
import type { Bench, Row } from './bench.ts';

const DEVICE = '127.0.20.200';
const COUNT = 300;
const PAUSE = 5;

/** Measures how long a message takes from the page to a device and, for comparison, through a plain socket. */
export async function pageToDevice({ page }: Bench): Promise<Row[]> {
  const device = await startDevice();
  const bare = connect({ host: DEVICE, port: device.port, noDelay: true });
  await once(bare, 'connect');
  for (let i = 0; i < COUNT; i++) {
    bare.write(new Uint8Array(new Float64Array([now()]).buffer));
    await wait(PAUSE);
  }
  bare.end();
  const bareTimes = await device.takeTimes();

  await page.evaluate(([host, port, count, pause]) => window.benchPage.writeTimes(host, port, count, pause), [
    DEVICE,
    device.port,
    COUNT,
    PAUSE,
  ] as const);
  const pageTimes = await device.takeTimes();
  device.close();
  return [
    { name: 'bare socket to device', values: bareTimes },
    { name: 'page to device', values: pageTimes, limits: [5, 5] },
  ];
}

const now = () => performance.timeOrigin + performance.now();

/** Starts a device that records how long each message took to arrive. */
async function startDevice() {
  let times: number[] = [];
  const server = createServer((socket) => {
    socket.on('data', (bytes) => {
      const arrived = now();
      for (let at = 0; at < bytes.length; at += 8) times.push(arrived - bytes.readDoubleLE(at));
    });
  });
  server.listen(0, DEVICE);
  await once(server, 'listening');
  return {
    port: (server.address() as AddressInfo).port,
    async takeTimes() {
      while (times.length < COUNT) await wait(5);
      const taken = times;
      times = [];
      return taken;
    },
    close: () => server.close(),
  };
}
