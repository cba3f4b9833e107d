import { once } from 'node:events';
import { connect } from 'node:net';
import { expect, it } from 'vitest';
import type { Documents } from './documents.ts';
import { createFileServer } from './fileServer.ts';
import { MOST_CONNECTIONS } from './listenAtHome.ts';

it('lets nobody hold its connections without a request, nor more of them than a home needs', async () => {
  const documents = { read: async () => Buffer.from('image') } as Partial<Documents> as Documents;
  const limit = 500;
  const server = createFileServer('127.0.12.11', documents, limit);
  const { address, port } = await server.calls.fileServerStart(0, 'token');

  const silent = Array.from({ length: MOST_CONNECTIONS }, () => connect(port, address));
  await Promise.all(silent.map((socket) => once(socket, 'connect')));
  const start = performance.now();
  const ends = silent.map((socket) => once(socket.resume(), 'close'));
  const oneTooMany = connect(port, address);
  await once(oneTooMany.resume(), 'close');
  expect(performance.now() - start).toBeLessThan(limit / 2);
  await Promise.all(ends);

  const answer = await fetch(`http://${address}:${port}/lamp.bin?token=token`);
  expect(await answer.text()).toBe('image');
  server.close();
});
