import { logS } from '#/core/logging/log';
import { logger } from '#/core/logging/logger';
import { addTrace } from '#/core/logging/trace';
import { listenTcp, type TcpServer, type TcpSocket } from '#/platform/tcp';
import { TCP_LISTEN_PORT } from '../ports';

interface Listening {
  server: Promise<TcpServer | undefined>;
}

/** The server that devices connect to, if it is open. */
let current: Listening | null = null;
/** Resolves when the previous server has closed, and its port is free again. */
let closing: Promise<unknown> = Promise.resolve();

/** Opens the server unless it is already open. If that fails, the next call tries again. */
export function getTcpServer(accept: (socket: TcpSocket) => void): Promise<TcpServer | undefined> {
  if (current) return current.server;
  const listening: Listening = { server: closing.then(() => open(accept, forget)) };
  function forget(error: unknown) {
    logS('TcpServer - create', error);
    if (current === listening) current = null;
  }
  current = listening;
  return listening.server;
}

async function open(
  accept: (socket: TcpSocket) => void,
  failed: (error: unknown) => void,
): Promise<TcpServer | undefined> {
  try {
    const server = await listenTcp(TCP_LISTEN_PORT, accept);
    server.onClose(failed);
    logger.log('getTcpServer', `Listening on TCP: ${server.port}`);
    addTrace('getTcpServer', { title: `Listening on TCP: ${server.port}`, data: {} });
    return server;
  } catch (error) {
    failed(error);
    return undefined;
  }
}

/** Existing connections stay open. */
export function closeTcpServer(): Promise<unknown> {
  addTrace('closeTcpServer', { title: 'closeTcpServer invoked', data: {} });
  const listening = current;
  current = null;
  if (listening) {
    closing = listening.server
      .then((server) => server?.close())
      .then(
        () => addTrace('closeTcpServer', { title: 'TCP server closed', data: {} }),
        (error) => logS('TcpServer - close', error),
      );
  }
  return closing;
}
