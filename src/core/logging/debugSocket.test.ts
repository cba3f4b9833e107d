import { Server } from 'socket.io';
import { expect, it, vi } from 'vitest';
import { DEBUG_SERVER_IP as host } from '../environment';
import { debugSocket, SUBSCRIBE_EVENTS } from './debugSocket';

vi.mock('../environment', async () => {
  const { testSubnet } = await import('../../../simulated-home/testing/testSubnet');
  return { DEBUG_SERVER_IP: `${testSubnet()}.1` };
});

it('buffers events until the debug server is available, and sends them in order', async () => {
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
  await vi.waitFor(() => expect(received).toEqual([{ tag: 'first' }, { tag: 'second' }]));
  expect(transports).toEqual(['websocket']);
  await server.close();
});
