import type { IncomingHttpHeaders, IncomingMessage, RequestListener, ServerResponse } from 'node:http';
import type { Answer } from './answer.ts';
import { reformatAnswer } from './answerFormat.ts';
import type { Faults } from './faults.ts';
import type { Journal } from './journal.ts';

export interface Request {
  method: string;
  path: string;
  /** The named segments of the route's path, decoded. */
  params: Record<string, string>;
  query: URLSearchParams;
  headers: IncomingHttpHeaders;
  /** The parsed JSON or form, or the bytes of binary data. Undefined if there is no body. */
  body: unknown;
  /** The age of the data to return, in milliseconds. Simulates a cloud that answers from an outdated copy. */
  behind?: number;
}

/** An entry in a route table. In the path, ":name" matches any segment, and "*" at the end matches the rest. */
export interface Route<Context> {
  method: 'GET' | 'POST' | 'PUT' | 'DELETE';
  path: string;
  /** Whether the route accepts a form from one of the cloud's own pages. */
  acceptsForm?: boolean;
  handle: (request: Request, context: Context) => Answer | Promise<Answer>;
}

/** Thrown by a handler to end the request with this status. */
export class HttpError extends Error {
  constructor(
    readonly status: number,
    message: string,
    readonly json: unknown = { message },
  ) {
    super(message);
  }
}

const MAX_BODY_BYTES = 20_000_000;

export interface RouterOptions<Context> {
  routes: readonly Route<Context>[];
  context: Context;
  journal: Journal;
  faults: Faults;
  /**
   * Refuses bodies without the content type for JSON, so that this mistake is noticed. Other servers may treat such a
   * body as empty, answer "success" and change nothing.
   */
  requiresJson?: boolean;
  /** Awaited before each answer, so that the caller only gets an answer once all changes are saved. */
  beforeAnswer?: () => Promise<void>;
  onError: (message: string) => void;
}

/** Creates a request handler that records each request in the journal, simulates faults and calls the right route. */
export function createRouter<Context>(options: RouterOptions<Context>): RequestListener {
  const { routes, context, journal, faults, requiresJson, beforeAnswer, onError } = options;

  async function answer(incoming: IncomingMessage): Promise<Answer | null> {
    const url = new URL(incoming.url ?? '/', 'http://home');
    const method = incoming.method ?? 'GET';
    const what = `${method} ${url.pathname}`;
    const body = parseBody(await readAll(incoming), incoming.headers['content-type']);
    journal.add({ via: 'http', what, headers: incoming.headers, body });

    const fault = await faults.applyTo(what);
    if (fault?.silent) return null;
    if (fault?.page !== undefined) return showPage(fault.page, fault.status);
    if (fault?.status !== undefined)
      return { status: fault.status, json: fault.body === undefined ? {} : fault.body };

    const found = findRoute(routes, method, url.pathname);
    if (!found) throw new HttpError(404, `Nothing at ${what}`);
    const { route, params } = found;
    const { headers } = incoming;
    const isJson = headers['content-type']?.startsWith('application/json');
    if (requiresJson && body !== undefined && !isJson && !route.acceptsForm)
      throw new HttpError(415, 'The body must be JSON, with "Content-Type: application/json"');
    const result = await route.handle(
      { method, path: url.pathname, params, query: url.searchParams, headers, body, behind: fault?.behind },
      context,
    );
    await beforeAnswer?.();
    return fault ? reformatAnswer(result, fault) : result;
  }

  return async (incoming, outgoing) => {
    try {
      const result = await answer(incoming);
      if (result) send(outgoing, result);
    } catch (error) {
      if (error instanceof HttpError) {
        send(outgoing, { status: error.status, json: error.json });
      } else {
        onError(`${incoming.method} ${incoming.url?.split('?')[0]}: ${(error as Error).stack}`);
        send(outgoing, { status: 500, json: { message: 'Internal error' } });
      }
    }
  };
}

const showPage = (text: string, status?: number): Answer => ({
  status,
  content: `<!DOCTYPE html>\n<title>${text}</title>\n<h1>${text}</h1>\n`,
  type: 'text/html; charset=utf-8',
});

export function findRoute<Context>(routes: readonly Route<Context>[], method: string, path: string) {
  const pieces = path.split('/');
  for (const route of routes) {
    if (route.method !== method) continue;
    const params = matchPath(route.path.split('/'), pieces);
    if (params) return { route, params };
  }
  return null;
}

function matchPath(pattern: string[], pieces: string[]): Record<string, string> | null {
  const open = pattern.at(-1) === '*';
  if (open ? pieces.length < pattern.length : pieces.length !== pattern.length) return null;
  const params: Record<string, string> = {};
  for (const [index, part] of pattern.entries()) {
    if (open && index === pattern.length - 1) params.rest = decode(pieces.slice(index).join('/'));
    else if (part.startsWith(':')) params[part.slice(1)] = decode(pieces[index]!);
    else if (part !== pieces[index]) return null;
  }
  return params;
}

function decode(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    throw new HttpError(400, 'The address is not well formed');
  }
}

async function readAll(incoming: IncomingMessage): Promise<Buffer> {
  const chunks: Buffer[] = [];
  let size = 0;
  for await (const chunk of incoming) {
    size += chunk.length;
    if (size > MAX_BODY_BYTES) throw new HttpError(413, 'The body is too large');
    chunks.push(chunk);
  }
  return Buffer.concat(chunks);
}

function parseBody(bytes: Buffer, type = 'application/json'): unknown {
  if (bytes.length === 0) return undefined;
  if (type.startsWith('application/octet-stream')) return bytes;
  if (type.startsWith('application/x-www-form-urlencoded')) {
    return Object.fromEntries(new URLSearchParams(bytes.toString('utf8')));
  }
  try {
    return JSON.parse(bytes.toString('utf8'));
  } catch {
    throw new HttpError(400, 'The body is not JSON');
  }
}

function send(outgoing: ServerResponse, answer: Answer): void {
  if (outgoing.destroyed || outgoing.headersSent) return;
  const { status = 200, headers, json, content, type } = answer;
  if (content !== undefined) {
    outgoing.writeHead(status, { 'Content-Type': type ?? 'text/plain; charset=utf-8', ...headers });
    outgoing.end(content);
  } else if (json !== undefined) {
    outgoing.writeHead(status, { 'Content-Type': 'application/json', ...headers });
    outgoing.end(JSON.stringify(json));
  } else {
    outgoing.writeHead(status, headers).end();
  }
}
