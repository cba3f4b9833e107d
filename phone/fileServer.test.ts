import { once } from 'node:events';
import { connect } from 'node:net';
import { expect, it } from 'vitest';
import type { Documents } from './documents.ts';
import { createFileServer } from './fileServer.ts';
import { MAX_CONNECTIONS } from './listenAtHome.ts';

const documents = { read: async () => Buffer.from('image') } as Partial<Documents> as Documents;

it('a device can’t open more connections than allowed', async () => {
  const LONGER_THAN_TEST = 10 * 60_000; // connections without a request are closed then
  const server = createFileServer('127.0.12.11', documents, LONGER_THAN_TEST);
  const { address, port } = await server.calls.fileServerStart(0, 'token');
  const allowed = Array.from({ length: MAX_CONNECTIONS }, () => connect(port, address));
  await Promise.all(allowed.map((socket) => once(socket, 'connect')));

  const oneTooMany = connect(port, address);
  await once(oneTooMany.resume(), 'close');

  for (const socket of allowed) expect(socket.closed).toBe(false);
  for (const socket of allowed) socket.destroy();
  server.close();
});

it('a connection without a request is closed, and the server still answers others', async () => {
  const REQUEST_TIMEOUT = 500;
  const server = createFileServer('127.0.12.11', documents, REQUEST_TIMEOUT);
  const { address, port } = await server.calls.fileServerStart(0, 'token');

  const silent = connect(port, address);
  await once(silent.resume(), 'close');

  const answer = await fetch(`http://${address}:${port}/lamp.bin?token=token`);
  expect(await answer.text()).toBe('image');
  server.close();
});
