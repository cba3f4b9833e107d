import { once } from 'node:events';
import { connect } from 'node:net';
import { expect, it } from 'vitest';
import type { Documents } from './documents.ts';
import { createFileServer } from './fileServer.ts';
import { MAX_CONNECTIONS } from './listenAtHome.ts';

const documents = { read: async () => Buffer.from('image') } as Partial<Documents> as Documents;

it('limits the number of open connections', async () => {
  const server = createFileServer('127.0.12.11', documents);
  const { address, port } = await server.calls.fileServerStart(0, 'token');
  const silent = Array.from({ length: MAX_CONNECTIONS }, () => connect(port, address));
  await Promise.all(silent.map((socket) => once(socket, 'connect')));
  const oneTooMany = connect(port, address);
  await once(oneTooMany.resume(), 'close');
  expect(silent.filter(({ closed }) => closed)).toEqual([]);
  for (const socket of silent) socket.destroy();
  server.close();
});

it('closes connections that send no request', async () => {
  const server = createFileServer('127.0.12.11', documents, 500);
  const { address, port } = await server.calls.fileServerStart(0, 'token');
  const silent = connect(port, address);
  await once(silent.resume(), 'close');
  const answer = await fetch(`http://${address}:${port}/lamp.bin?token=token`);
  expect(await answer.text()).toBe('image');
  server.close();
});
