import { readFile } from 'node:fs/promises';
import type { IncomingMessage, RequestListener, ServerResponse } from 'node:http';
import { extname, join } from 'node:path';
import send from 'send';
import type { Documents } from './documents.ts';
import { DOOR } from './door.ts';
import type { Guard } from './guard.ts';

export interface PageServerOptions {
  appFolder: string;
  documentsFolder: string;
  documents: Documents;
  guard: Guard;
  token: string;
  /** Build settings that this phone's page takes in place of its own. */
  settings: Record<string, string>;
  /** Changes the phone while it runs; fails when the change means nothing. */
  control(name: string, input: unknown): unknown;
  /** Takes a link from outside. */
  open(request: IncomingMessage, response: ServerResponse): void;
}

type Answer = (request: IncomingMessage, response: ServerResponse, path: string) => Promise<void> | void;

const MAX_CONTROL_LENGTH = 10_000;

/** Serves the built app, its stored documents, and the ways to change the phone from outside. */
export function createPageServer(options: PageServerOptions): RequestListener {
  const { appFolder, documentsFolder, documents, guard, token } = options;

  /** Unknown paths are the app's own deep links. */
  const app: Answer = async (request, response, path) => {
    // The build names these after their content: unasked, the browser also keeps what it has compiled.
    const isLasting = path.startsWith('/assets/');
    if (extname(path) !== '' && path !== '/index.html')
      return answerFile(request, response, appFolder, path, isLasting);
    const page = await readFile(join(appFolder, 'index.html'), 'utf8').catch(() => null);
    if (page === null) return refuse(response, 404, 'The app has not been built');
    response.setHeader('Content-Type', 'text/html; charset=utf-8');
    response.setHeader('Cache-Control', 'no-store');
    response.setHeader('X-Frame-Options', 'SAMEORIGIN');
    const settings = JSON.stringify(options.settings);
    response.end(
      page.replace('<head>', () => `<head>${meta('phone-token', token)}${meta('build-settings', settings)}`),
    );
  };

  const document: Answer = async (request, response, path) => {
    const name = decodeURIComponent(path.slice('/documents/'.length));
    await documents.locate(name);
    // Were a stored file opened as a page, its scripts would be the app's.
    response.setHeader('Content-Security-Policy', 'sandbox');
    answerFile(request, response, documentsFolder, `/${name}`);
  };

  const control: Answer = async (request, response, path) => {
    if (!guard.isToken(request.headers.authorization?.replace(/^Bearer /, '')))
      return refuse(response, 403, 'Only the phone itself may be told so');
    const answer = options.control(path.slice('/phone/'.length), JSON.parse(await readBody(request)));
    response.setHeader('Content-Type', 'application/json');
    response.end(JSON.stringify(answer));
  };

  return async (request, response) => {
    response.setHeader('Cross-Origin-Resource-Policy', 'same-origin');
    response.setHeader('X-Content-Type-Options', 'nosniff');
    if (!guard.isForUs(request)) return refuse(response, 403, 'This phone goes by another name');
    try {
      const path = new URL(`http://phone${request.url}`).pathname;
      if (request.method === 'POST' && path.startsWith('/phone/')) await control(request, response, path);
      else if (request.method !== 'GET' && request.method !== 'HEAD')
        refuse(response, 405, 'Nothing here takes that');
      else if (path === '/phone/token') response.setHeader('Cache-Control', 'no-store').end(token);
      else if (path === DOOR) options.open(request, response);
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

function answerFile(
  request: IncomingMessage,
  response: ServerResponse,
  root: string,
  path: string,
  isLasting = false,
) {
  const file = path.split('/').map(encodeURIComponent).join('/');
  // A picture may be replaced under its old name.
  if (!isLasting) response.setHeader('Cache-Control', 'no-cache');
  send(request, file, {
    root,
    dotfiles: 'allow',
    index: false,
    cacheControl: isLasting,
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
    if (length > MAX_CONTROL_LENGTH) throw new Error('That is too long');
    chunks.push(chunk);
  }
  return Buffer.concat(chunks).toString();
}
