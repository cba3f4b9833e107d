import { readFile } from 'node:fs/promises';
import type { IncomingMessage, RequestListener, ServerResponse } from 'node:http';
import { extname, join } from 'node:path';
import send from 'send';
import { DEEP_LINK_PATH } from './deepLink.ts';
import type { Documents } from './documents.ts';
import type { Guard } from './guard.ts';

export interface PageServerOptions {
  appFolder: string;
  documentsFolder: string;
  documents: Documents;
  guard: Guard;
  token: string;
  /** Build settings that override those of the page. */
  settings: Record<string, string>;
  /** Changes the phone while it runs. Throws if the change is invalid. */
  control(name: string, input: unknown): unknown;
  /** Handles a link from outside the app. */
  open(request: IncomingMessage, response: ServerResponse): void;
}

type Handler = (request: IncomingMessage, response: ServerResponse, path: string) => Promise<void> | void;

const MAX_CONTROL_LENGTH = 10_000;

/** Serves the built app, its stored documents, and the endpoints that control the phone. */
export function createPageServer(options: PageServerOptions): RequestListener {
  const { appFolder, documentsFolder, documents, guard, token } = options;

  /** Serves the files of the app. Any other path is a deep link, so the response is the page itself. */
  const app: Handler = async (request, response, path) => {
    // The names of these files contain a hash of their content. So the browser can cache the files, and the code
    // compiled from them, without checking for changes.
    const isImmutable = path.startsWith('/assets/');
    if (extname(path) !== '' && path !== '/index.html')
      return sendFile(request, response, appFolder, path, isImmutable);
    const page = await readFile(join(appFolder, 'index.html'), 'utf8').catch(() => null);
    if (page === null) return refuse(response, 404, 'The app has not been built. Run "npm run build".');
    response.setHeader('Content-Type', 'text/html; charset=utf-8');
    response.setHeader('Cache-Control', 'no-store');
    response.setHeader('X-Frame-Options', 'SAMEORIGIN');
    const settings = JSON.stringify(options.settings);
    response.end(
      page.replace('<head>', () => `<head>${meta('phone-token', token)}${meta('build-settings', settings)}`),
    );
  };

  const document: Handler = async (request, response, path) => {
    const name = decodeURIComponent(path.slice('/documents/'.length));
    await documents.locate(name);
    // Without the sandbox, a stored file that is opened as a page could run scripts with the app's rights.
    response.setHeader('Content-Security-Policy', 'sandbox');
    sendFile(request, response, documentsFolder, `/${name}`);
  };

  const control: Handler = async (request, response, path) => {
    if (!guard.isToken(request.headers.authorization?.replace(/^Bearer /, '')))
      return refuse(response, 403, 'The token is missing or wrong');
    const answer = options.control(path.slice('/phone/'.length), JSON.parse(await readBody(request)));
    response.setHeader('Content-Type', 'application/json');
    response.end(JSON.stringify(answer));
  };

  return async (request, response) => {
    response.setHeader('Cross-Origin-Resource-Policy', 'same-origin');
    response.setHeader('X-Content-Type-Options', 'nosniff');
    if (!guard.isForUs(request))
      return refuse(response, 403, 'The phone only answers at localhost and 127.0.0.1');
    try {
      const path = new URL(`http://phone${request.url}`).pathname;
      if (request.method === 'POST' && path.startsWith('/phone/')) await control(request, response, path);
      else if (request.method !== 'GET' && request.method !== 'HEAD')
        refuse(response, 405, `${request.method} is not allowed here`);
      else if (path === '/phone/token') response.setHeader('Cache-Control', 'no-store').end(token);
      else if (path === DEEP_LINK_PATH) options.open(request, response);
      else if (path.startsWith('/documents/')) await document(request, response, path);
      else await app(request, response, path);
    } catch (error) {
      refuse(response, 400, (error as Error).message);
    }
  };
}

const escapeText = (text: string) => text.replace(/[&"<>]/g, (character) => `&#${character.charCodeAt(0)};`);
const meta = (name: string, content: string) => `<meta name="${name}" content="${escapeText(content)}">`;

function refuse(response: ServerResponse, status: number, why: string) {
  response.writeHead(status, { 'Content-Type': 'text/plain; charset=utf-8' }).end(why);
}

function sendFile(
  request: IncomingMessage,
  response: ServerResponse,
  root: string,
  path: string,
  isImmutable = false,
) {
  const file = path.split('/').map(encodeURIComponent).join('/');
  // A picture may be replaced under the same name, so the browser has to check for changes.
  if (!isImmutable) response.setHeader('Cache-Control', 'no-cache');
  send(request, file, {
    root,
    dotfiles: 'allow',
    index: false,
    cacheControl: isImmutable,
    immutable: true,
    maxAge: '1y',
  })
    .on('error', (error: { status?: number }) =>
      refuse(response, error.status ?? 500, 'There is no such file'),
    )
    .on('directory', () => refuse(response, 404, 'There is no such file'))
    .pipe(response);
}

async function readBody(request: IncomingMessage): Promise<string> {
  const chunks: Buffer[] = [];
  let length = 0;
  for await (const chunk of request) {
    length += chunk.length;
    if (length > MAX_CONTROL_LENGTH)
      throw new Error(`The request is longer than ${MAX_CONTROL_LENGTH} bytes`);
    chunks.push(chunk);
  }
  return Buffer.concat(chunks).toString();
}
