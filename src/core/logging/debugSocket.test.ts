import { createServer } from 'node:http';
import { Server } from 'socket.io';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';

// The app always connects to port 2510. Each test run has an address of its own, so that several can run at once.
const address = vi.hoisted(() => ({ host: '' }));
vi.mock('../environment', async () => {
  const { testSubnet } = await import('../../../simulated-home/testing/testSubnet');
  address.host = `${testSubnet()}.1`;
  return { DEBUG_SERVER_IP: address.host };
});

describe('the connection to a developer’s debug server', () => {
  let app: typeof import('./debugSocket');
  let server: Server | undefined;
  beforeEach(async () => {
    vi.resetModules();
    app = await import('./debugSocket');
  });
  afterEach(() => server?.close());

  it('delivers what the app has sent before the server was started, in order', async () => {
    app.debugSocket.send('SUBSCRIBE_CONSOLE', { tag: 'first' });
    app.debugSocket.send('SUBSCRIBE_CONSOLE', { tag: 'second' });

    const received = startDebugServer();

    await vi.waitFor(() => expect(received).toEqual([{ tag: 'first' }, { tag: 'second' }]));
  });

  it('delivers all events but those that can’t be converted to JSON', async () => {
    const circle = { itself: {} };
    circle.itself = circle;
    const received = startDebugServer();

    app.debugSocket.send('SUBSCRIBE_CONSOLE', circle);
    app.debugSocket.send('SUBSCRIBE_CONSOLE', { tag: 'next' });

    await vi.waitFor(() => expect(received).toEqual([{ tag: 'next' }]));
  });

  /** Starts a server that only accepts websockets. Returns the list to which it adds what it receives. */
  function startDebugServer() {
    const received: unknown[] = [];
    server = new Server(createServer().listen(2510, address.host), { transports: ['websocket'] });
    server.on('connection', (socket) => {
      socket.on('SUBSCRIBE_CONSOLE', (event) => received.push(event));
    });
    return received;
  }
});
