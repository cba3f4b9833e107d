/*
 * Starts a real cloud without devices for each test, and checks its WebSocket, its behaviour in an
 * outage and its error for an occupied port. The tests share one folder and one address, so each
 * cloud must be closed before the next one starts.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { io } from 'socket.io-client';
import { afterEach, beforeEach, expect, it, onTestFinished } from 'vitest';
import { testSubnet } from '../testing/testSubnet.ts';
import type { Cloud } from './cloud.ts';
import { startCloud } from './startCloud.ts';

const folder = mkdtempSync(join(tmpdir(), 'cloud-'));
const address = `${testSubnet()}.1`;
/**
 * With port 0, the system chooses a free port, so tests read it from cloud.url.
 */
const start = (port = 0) =>
  startCloud({
    folder,
    host: address,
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
  rmSync(folder, { recursive: true, force: true }); // the next cloud creates it again
});

it('the cloud receives events over a WebSocket', async () => {
  const socket = io(cloud.url, { transports: ['websocket'] });
  onTestFinished(() => void socket.close());
  // The client buffers what is emitted before it has connected, so the test needn't wait for the
  // connection.
  socket.emit('register', 'customer-1');

  expect(await cloud.journal.waitFor(({ via }) => via === 'socket')).toMatchObject({
    what: 'register',
    body: 'customer-1',
  });
});

it('phones reconnect to the cloud after an outage', async () => {
  const events: string[] = [];
  // By default, the client waits a second or more before it reconnects, which is too slow for the
  // polling below.
  const phone = io(cloud.url, { transports: ['websocket'], reconnectionDelay: 20, reconnectionDelayMax: 20 });
  onTestFinished(() => void phone.close());
  phone.on('connect', () => events.push('connected'));
  phone.on('disconnect', () => events.push('disconnected'));
  await expect.poll(() => events).toEqual(['connected']);

  await cloud.unplug();
  await expect.poll(() => events).toEqual(['connected', 'disconnected']);
  await expect(fetch(`${cloud.url}/healthz`)).rejects.toThrow();

  await cloud.plugIn(); // at the same address, which is the only one that phones know
  await expect.poll(() => events).toEqual(['connected', 'disconnected', 'connected']);
  expect((await fetch(`${cloud.url}/healthz`)).status).toBe(200);
});

it('a cloud that can’t start says that its port is in use', async () => {
  // The cloud from beforeEach still holds this port, so a second one at the same address must
  // fail.
  const { port } = new URL(cloud.url);

  await expect(start(Number(port))).rejects.toThrow(/is in use/);
});
