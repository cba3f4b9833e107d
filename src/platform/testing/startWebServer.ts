import { once } from 'node:events';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { gzipSync } from 'node:zlib';

type Answer = (request: IncomingMessage, response: ServerResponse) => unknown;

/** Starts a web server that has a path for each kind of answer that an app may get. */
export async function startWebServer() {
  const answers: Record<string, Answer> = {
    '/echo': echo,
    '/not-found': (_, response) => response.writeHead(404).end('nothing here'),
    '/no-answer': () => {},
    '/compressed': (_, response) =>
      response.writeHead(200, { 'Content-Encoding': 'gzip' }).end(gzipSync('uncompressed')),
    '/no-content': (_, response) => response.writeHead(204, { 'Content-Encoding': 'gzip' }).end(),
    '/cut-off': (_, response) =>
      response.writeHead(200, { 'Content-Length': 100 }).write('half', () => response.destroy()),
    '/cut-off-without-length': (_, response) => response.write('half', () => response.destroy()),
    '/other-host': (_, response) =>
      response.writeHead(302, { Location: `http://localhost:${port}/echo` }).end(),
    '/after-post': (_, response) => response.writeHead(303, { Location: '/echo' }).end(),
    '/redirect-loop': (_, response) => response.writeHead(307, { Location: '/redirect-loop' }).end(),
    '/endless': sendEndlessly,
    '/3-megabytes': (_, response) =>
      response.writeHead(200, { 'Content-Length': 3e6 }).end(Buffer.alloc(3e6, 'x')),
  };
  const server = createServer((request, response) => answers[request.url ?? '']?.(request, response));
  server.listen(0, '127.0.0.1');
  await once(server, 'listening');
  const { port } = server.address() as AddressInfo;
  return {
    url: `http://127.0.0.1:${port}`,
    port,
    close() {
      server.closeAllConnections();
      server.close();
    },
  };
}

/** Answers with a description of the request. */
async function echo(request: IncomingMessage, response: ServerResponse): Promise<void> {
  let body = '';
  for await (const part of request) body += part;
  const { method, headers, socket } = request;
  response.setHeader('X-Repeated', ['one', 'two']);
  response.end(JSON.stringify({ method, headers, body, sender: socket.remoteAddress }));
}

function sendEndlessly(_request: IncomingMessage, response: ServerResponse): void {
  const block = Buffer.alloc(1e6);
  const write = () => {
    while (!response.destroyed && response.write(block));
  };
  response.on('drain', write);
  write();
}
