import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { io } from 'socket.io-client';
import { afterEach, expect, test } from 'vitest';
import type { Cloud } from './cloud.ts';
import { startCloud } from './startCloud.ts';

const folder = mkdtempSync(join(tmpdir(), 'cloud-'));
const household = { devices: [], rooms: [], deviceGroups: [] };
const start = (port = 0) =>
  startCloud({ folder, host: '127.0.31.1', port, household, log: (line) => console.error(line) });
let cloud: Cloud;

afterEach(async () => {
  await cloud.close();
  rmSync(folder, { recursive: true, force: true });
});

test('serves HTTP and WebSocket, and is back at the same address after an outage', async () => {
  cloud = await start();
  const { url } = cloud;
  expect((await fetch(`${url}/healthz`)).status).toBe(200);
  expect((await fetch(`${url}/nowhere`)).status).toBe(404);

  const socket = io(url, { transports: ['websocket'], reconnectionDelay: 20, reconnectionDelayMax: 20 });
  await new Promise<void>((resolve) => socket.once('connect', resolve));
  socket.emit('register', 'customer-1');
  expect(await cloud.journal.waitFor(({ via }) => via === 'socket')).toMatchObject({
    what: 'register',
    body: 'customer-1',
  });

  const lost = new Promise<void>((resolve) => socket.once('disconnect', () => resolve()));
  await cloud.unplug();
  await lost;
  await expect(fetch(`${url}/healthz`)).rejects.toThrow();

  const found = new Promise<void>((resolve) => socket.once('connect', resolve));
  await cloud.plugIn();
  await found;
  expect((await fetch(`${url}/healthz`)).status).toBe(200);
  socket.close();
});

test('simulates faults on request', async () => {
  cloud = await start();
  const request = (signal?: AbortSignal) => fetch(`${cloud.url}/healthz`, { signal });
  cloud.faults.add({ what: 'GET /health*', status: 503, body: { message: 'busy' }, times: 1 });
  expect((await request()).status).toBe(503);
  expect((await request()).status).toBe(200);
  cloud.faults.freeze();
  await expect(request(AbortSignal.timeout(150))).rejects.toThrow(/timeout/);
  cloud.faults.thaw();
  expect((await request()).status).toBe(200);
});

test('reports clearly that its port is in use', async () => {
  cloud = await start();
  await expect(start(Number(new URL(cloud.url).port))).rejects.toThrow(/is in use/);
});
