import { once } from 'node:events';
import { connect, type Socket } from 'node:net';
import { expect, it, onTestFinished } from 'vitest';
import type { Documents } from './documents.ts';
import { createFileServer } from './fileServer.ts';

// Devices at home download their firmware from this server of the phone.

const TEN_MINUTES = 10 * 60_000;

it('devices can’t open more than 250 connections', async () => {
  const { address, port } = await startServer({ requestTimeout: TEN_MINUTES });
  const allowed = Array.from({ length: 250 }, () => connect(port, address));
  onTestFinished(() => {
    for (const connection of allowed) connection.destroy();
  });
  await Promise.all(allowed.map((connection) => once(connection, 'connect')));

  await untilClosedByServer(connect(port, address));

  for (const connection of allowed) expect(connection.closed).toBe(false);
});

it('a connection that sends no request is closed, while others are still answered', async () => {
  const { address, port } = await startServer({ requestTimeout: 500 });

  await untilClosedByServer(connect(port, address));

  const answer = await fetch(`http://${address}:${port}/lamp.bin?token=token`);
  expect(await answer.text()).toBe('firmware');
});

async function startServer({ requestTimeout }: { requestTimeout: number }) {
  const documents = { read: async () => Buffer.from('firmware') } as Partial<Documents> as Documents;
  const server = createFileServer('127.0.12.11', documents, requestTimeout);
  onTestFinished(() => void server.close());
  return server.calls.fileServerStart(0, 'token');
}

/** A socket only notices that it was closed while it is being read, hence `resume`. */
const untilClosedByServer = (connection: Socket) => once(connection.resume(), 'close');
