import { Server } from 'socket.io';
import { expect, it, vi } from 'vitest';
import { debugSocket, SUBSCRIBE_EVENTS } from './debugSocket';

const host = '127.0.77.1';
vi.mock('../environment', () => ({ DEBUG_SERVER_IP: '127.0.77.1' }));

it('holds events until the debug server answers and sends them in their order', async () => {
  const circle: Record<string, unknown> = {};
  circle.self = circle;
  debugSocket.send(SUBSCRIBE_EVENTS.CONSOLE, circle);
  for (const tag of ['first', 'second']) debugSocket.send(SUBSCRIBE_EVENTS.CONSOLE, { tag });

  const { createServer } = await import('node:http');
  const http = createServer().listen(2510, host);
  const server = new Server(http);
  const received: unknown[] = [];
  const transports: string[] = [];
  server.on('connection', (socket) => {
    transports.push(socket.conn.transport.name);
    socket.on(SUBSCRIBE_EVENTS.CONSOLE, (payload) => received.push(payload));
  });
  await vi.waitFor(() => expect(received).toEqual([{ tag: 'first' }, { tag: 'second' }]), 10_000);
  expect(transports).toEqual(['websocket']);
  await server.close();
}, 15_000);
