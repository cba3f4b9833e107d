import { createWriteStream } from 'node:fs';
import { rm } from 'node:fs/promises';
import { type IncomingMessage, request as plainRequest } from 'node:http';
import { request as tlsRequest } from 'node:https';
import { type Duplex, PassThrough } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import { rootCertificates, TLSSocket } from 'node:tls';
import { constants, createUnzip } from 'node:zlib';
import type { HttpRequest, PhoneCalls, PhoneEvents } from './calls.ts';
import type { Documents } from './documents.ts';
import type { Incoming } from './durableFiles.ts';
import type { Hosts } from './hosts.ts';

type HttpCalls = Pick<PhoneCalls, Extract<keyof PhoneCalls, `http${string}`>>;

const MAX_REDIRECTS = 10;
/** More than any answer to a page has: anybody in the Wi-Fi may be asked, and send without end. Files are downloaded. */
const MAX_ANSWER = 32 * 1024 * 1024;
const REDIRECTS = new Set([301, 302, 303, 307, 308]);
const DISK_FAILURES = new Set(['ENOSPC', 'EDQUOT', 'EIO', 'EROFS']);
/** Progress is told at most once in so many milliseconds. */
const PROGRESS_EVERY = 50;

interface Network {
  phoneAddress: string;
  hosts: Hosts;
  /** A certificate (PEM) besides the well-known ones. */
  trusted?: string;
}

/** So late a time limit goes off only after the phone has slept. What has arrived meanwhile is still to be read. */
const LATE = 1_000;
const READING = 1_000;

/** Ends with the returned function. */
function limitTime(timeout: number, giveUp: () => void): () => void {
  const end = Date.now() + timeout;
  let timer = setTimeout(() => {
    if (Date.now() < end + LATE) giveUp();
    else timer = setTimeout(giveUp, READING);
  }, timeout);
  return () => clearTimeout(timer);
}

/** The requests of one page. */
export function createHttp(
  network: Network,
  documents: Documents,
  incoming: Incoming,
  tell: PhoneEvents,
): { calls: HttpCalls; cut(): void; close(): void } {
  const running = new Map<number, AbortController>();

  /** Callers tell failures apart by these three texts. */
  async function exchange<T>(
    id: number,
    timeout: number | undefined,
    work: (signal: AbortSignal) => Promise<T>,
  ): Promise<T> {
    const control = new AbortController();
    running.set(id, control);
    const endLimit = timeout && limitTime(timeout, () => control.abort(`timeout of ${timeout} ms exceeded`));
    try {
      return await work(control.signal);
    } catch (error) {
      if (error instanceof FileFailure) throw error.cause;
      throw new Error(control.signal.aborted ? control.signal.reason : 'Network Error');
    } finally {
      if (endLimit) endLimit();
      running.delete(id);
    }
  }

  const endAll = (reason: string) => {
    for (const control of running.values()) control.abort(reason);
  };

  return {
    calls: {
      httpRequest: (id, request) =>
        exchange(id, request.timeout, async (signal) => {
          const answer = await send(network, request, signal);
          const decoder = decoderOf(answer);
          const [body] = await Promise.all([readWhole(decoder), pipeline(answer, decoder, { signal })]);
          return { status: answer.statusCode ?? 0, headers: headersOf(answer), body };
        }),
      httpDownload: (id, request, path) =>
        exchange(id, request.timeout, async (signal) => {
          await documents.locate(path).catch(failFile); // before anything is fetched
          const answer = await send(network, request, signal);
          const status = answer.statusCode ?? 0;
          if (status < 200 || status > 299) {
            answer.destroy();
            return { status, bytes: 0 };
          }
          // Of a hotel's Wi-Fi or a gateway, say. Kept as a sound or a firmware, it would never be fetched again.
          if (answer.headers['content-type']?.startsWith('text/html')) {
            answer.destroy();
            throw new Error('A page has come in place of the file');
          }
          const unfinished = incoming.newPath();
          const file = createWriteStream(unfinished, { flags: 'wx', mode: 0o600, flush: true });
          const progress = countInto((received, total) => tell.downloadProgress(id, received, total), answer);
          try {
            await pipeline(answer, progress, decoderOf(answer), file, { signal }).catch((error) => {
              if (DISK_FAILURES.has(error.code)) failFile(error);
              throw error;
            });
            await documents.adopt(unfinished, path).catch(failFile);
            return { status, bytes: file.bytesWritten };
          } finally {
            // A download that fails at once does so before its file is there.
            if (!file.closed) await new Promise<void>((resolve) => file.once('close', resolve));
            await rm(unfinished, { force: true });
          }
        }),
      async httpCancel(id) {
        running.get(id)?.abort('canceled');
      },
    },
    cut: () => endAll('Network Error'),
    close: () => endAll('canceled'),
  };
}

/** A failure of the phone's own files, which no network is to blame for. */
class FileFailure extends Error {}
const failFile = (cause: unknown): never => {
  throw new FileFailure('', { cause });
};

async function send(network: Network, request: HttpRequest, signal: AbortSignal): Promise<IncomingMessage> {
  let { url, method, body } = request;
  let headers = { ...request.headers };
  for (let redirects = 0; ; redirects++) {
    const answer = await sendOnce(network, new URL(url), { method, headers, body }, signal);
    const status = answer.statusCode ?? 0;
    const { location } = answer.headers;
    if (!REDIRECTS.has(status) || !location) return answer;
    answer.destroy();
    if (redirects === MAX_REDIRECTS) throw new Error('Too many redirects');
    const next = new URL(location, url);
    // What proves who the user is was meant for the first host alone.
    if (next.origin !== new URL(url).origin) headers = without(headers, ['authorization', 'cookie']);
    if (status === 303 || (status < 303 && method.toUpperCase() === 'POST')) {
      method = method.toUpperCase() === 'HEAD' ? 'HEAD' : 'GET';
      body = undefined;
      headers = without(headers, ['content-type', 'content-length']);
    }
    url = next.href;
  }
}

function without(headers: Record<string, string>, names: string[]): Record<string, string> {
  return Object.fromEntries(Object.entries(headers).filter(([name]) => !names.includes(name.toLowerCase())));
}

async function sendOnce(
  { phoneAddress, hosts, trusted }: Network,
  url: URL,
  { method, headers, body }: Pick<HttpRequest, 'method' | 'headers' | 'body'>,
  signal: AbortSignal,
): Promise<IncomingMessage> {
  const address = await hosts.reach(url.hostname);
  signal.throwIfAborted();
  return new Promise((resolve, reject) => {
    const start = url.protocol === 'https:' ? tlsRequest : plainRequest;
    const sent = start(
      url,
      {
        method,
        headers,
        localAddress: phoneAddress,
        lookup: (_name, { all }, found) =>
          all ? found(null, [{ address, family: 4 }]) : found(null, address, 4),
        agent: false,
        ...(trusted && { ca: [...rootCertificates, trusted] }),
      },
      resolve,
    );
    sent.on('error', reject);
    const end = () => {
      // What has not arrived is not to arrive later, when the page takes it for lost.
      const { socket } = sent;
      if (socket && !socket.connecting && !(socket instanceof TLSSocket)) socket.resetAndDestroy();
      sent.destroy(new Error('aborted'));
    };
    signal.addEventListener('abort', end);
    sent.on('close', () => signal.removeEventListener('abort', end));
    const content = typeof body === 'string' ? Buffer.from(body) : body;
    // Node sends a body in pieces for methods that seldom have one; small devices want its length.
    if (content) sent.setHeader('Content-Length', content.length);
    sent.end(content);
  });
}

/** Leads back to what the sender wrote, should it have been packed for the road unasked. */
function decoderOf({ headers }: IncomingMessage): Duplex {
  const isPacked = ['gzip', 'deflate'].includes(headers['content-encoding'] ?? '');
  // An answer without a body may still carry the header.
  return isPacked ? createUnzip({ finishFlush: constants.Z_SYNC_FLUSH }) : new PassThrough();
}

async function readWhole(source: AsyncIterable<Buffer>): Promise<Uint8Array> {
  const chunks: Buffer[] = [];
  let length = 0;
  for await (const chunk of source) {
    length += chunk.length;
    if (length > MAX_ANSWER) throw new Error('The answer is too long');
    chunks.push(chunk);
  }
  return Buffer.concat(chunks);
}

function countInto(tell: (received: number, total: number | null) => void, answer: IncomingMessage) {
  const total = Number(answer.headers['content-length']) || null;
  return async function* (source: AsyncIterable<Buffer>) {
    let received = 0;
    let lastTold = 0;
    for await (const chunk of source) {
      received += chunk.length;
      const now = Date.now();
      if (now - lastTold >= PROGRESS_EVERY || received === total) {
        lastTold = now;
        tell(received, total);
      }
      yield chunk;
    }
  };
}

function headersOf(answer: IncomingMessage): Record<string, string> {
  return Object.fromEntries(
    Object.entries(answer.headersDistinct).map(([name, values]) => [name, (values ?? []).join(', ')]),
  );
}
