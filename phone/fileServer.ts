import { createServer, type Server } from 'node:http';
import type { PhoneCalls } from './calls.ts';
import type { Documents } from './documents.ts';
import { isSecret } from './guard.ts';
import { listenAtHome } from './listenAtHome.ts';

type FileServerCalls = Pick<PhoneCalls, Extract<keyof PhoneCalls, `fileServer${string}`>>;

/** How long a new connection may take to send its request, in milliseconds. */
const REQUEST_TIMEOUT = 10_000;

/** An HTTP server from which devices at home fetch the page's documents. Every request needs the token. */
export function createFileServer(
  phoneAddress: string,
  documents: Documents,
  requestTimeout = REQUEST_TIMEOUT,
): { calls: FileServerCalls; close(): void } {
  let server: Server | null = null;

  function close() {
    server?.close();
    server?.closeAllConnections();
    server = null;
  }

  return {
    calls: {
      async fileServerStart(port, token) {
        close();
        if (!token) throw new Error('A file server needs a token');
        const limits = {
          headersTimeout: requestTimeout,
          requestTimeout: requestTimeout,
          connectionsCheckingInterval: requestTimeout / 10,
        };
        const opened = createServer(limits, async ({ method, url = '' }, response) => {
          if (method !== 'GET') return response.writeHead(405).end();
          try {
            const { pathname, searchParams } = new URL(`http://phone${url}`);
            if (!isSecret(searchParams.get('token') ?? '', token)) return response.writeHead(403).end();
            const content = await documents.read(decodeURIComponent(pathname.slice(1)));
            response.writeHead(200, { 'Content-Length': content.length }).end(content);
          } catch {
            response.writeHead(404).end();
          }
        });
        server = opened;
        return listenAtHome(opened, phoneAddress, port);
      },
      fileServerStop: async () => close(),
    },
    close,
  };
}
