import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { io } from 'socket.io-client';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import type { Cloud } from './cloud.ts';
import { startCloud } from './startCloud.ts';

const folder = mkdtempSync(join(tmpdir(), 'cloud-'));
const start = (port = 0) =>
  startCloud({
    folder,
    host: '127.0.31.1',
    port,
    household: { devices: [], rooms: [], deviceGroups: [] },
    log: console.error,
  });

let cloud: Cloud;
beforeEach(async () => {
  cloud = await start();
});
afterEach(async () => {
  await cloud.close();
  rmSync(folder, { recursive: true, force: true });
});

/** Resolves to the HTTP status. */
const request = async (path: string, signal?: AbortSignal) =>
  (await fetch(cloud.url + path, { signal })).status;

it('the cloud answers requests, and has no pages at other paths', async () => {
  expect(await request('/healthz')).toBe(200);
  expect(await request('/nowhere')).toBe(404);
});

it('the cloud receives events over a WebSocket', async () => {
  const socket = io(cloud.url, { transports: ['websocket'] });
  socket.emit('register', 'customer-1');

  expect(await cloud.journal.waitFor(({ via }) => via === 'socket')).toMatchObject({
    what: 'register',
    body: 'customer-1',
  });
  socket.close();
});

it('after an outage, the cloud is back at the same address', async () => {
  const socket = io(cloud.url, {
    transports: ['websocket'],
    reconnectionDelay: 20,
    reconnectionDelayMax: 20,
  });
  await new Promise<void>((resolve) => socket.once('connect', resolve));

  const disconnected = new Promise<unknown>((resolve) => socket.once('disconnect', resolve));
  await cloud.unplug();
  await disconnected;
  await expect(request('/healthz')).rejects.toThrow();

  const reconnected = new Promise<void>((resolve) => socket.once('connect', resolve));
  await cloud.plugIn();
  await reconnected;
  expect(await request('/healthz')).toBe(200);
  socket.close();
});

describe('the cloud can simulate', () => {
  it('that it refuses a request, as often as requested', async () => {
    cloud.faults.add({ what: 'GET /health*', status: 503, body: { message: 'busy' }, times: 1 });

    expect(await request('/healthz')).toBe(503);
    expect(await request('/healthz')).toBe(200);
  });

  it('that it hangs', async () => {
    cloud.faults.freeze();
    await expect(request('/healthz', AbortSignal.timeout(150))).rejects.toThrow(/timeout/);

    cloud.faults.thaw();
    expect(await request('/healthz')).toBe(200);
  });
});

it('a cloud that can’t start says that its port is in use', async () => {
  const { port } = new URL(cloud.url);

  await expect(start(Number(port))).rejects.toThrow(/is in use/);
});
