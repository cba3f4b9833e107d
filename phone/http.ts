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
/**
 * The longest response that is kept in memory, in bytes. Any host on the Wi-Fi could send data endlessly. Real
 * responses are shorter, and files are downloaded to disk instead.
 */
const MAX_RESPONSE_BYTES = 32 * 1024 * 1024;
const REDIRECTS = new Set([301, 302, 303, 307, 308]);
const DISK_FAILURES = new Set(['ENOSPC', 'EDQUOT', 'EIO', 'EROFS']);
/** The shortest time between two progress reports, in milliseconds. */
const PROGRESS_INTERVAL = 50;

interface Network {
  phoneAddress: string;
  hosts: Hosts;
  /** An additional certificate (PEM) to trust. */
  trusted?: string;
}

/**
 * If a timeout fires at least `SLEEP_THRESHOLD` milliseconds late, the phone was asleep. Responses that arrived in the
 * meantime still have to be read, so the request gets `READ_TIME_AFTER_SLEEP` more milliseconds.
 */
const SLEEP_THRESHOLD = 1_000;
const READ_TIME_AFTER_SLEEP = 1_000;

function startTimeout(timeout: number, onTimeout: () => void): () => void {
  const end = Date.now() + timeout;
  let timer = setTimeout(() => {
    if (Date.now() < end + SLEEP_THRESHOLD) onTimeout();
    else timer = setTimeout(onTimeout, READ_TIME_AFTER_SLEEP);
  }, timeout);
  return () => clearTimeout(timer);
}

/** Sends the HTTP requests of one page. */
export function createHttp(
  network: Network,
  documents: Documents,
  incoming: Incoming,
  page: PhoneEvents,
): { calls: HttpCalls; disconnect(): void; close(): void } {
  const controllers = new Map<number, AbortController>();

  /**
   * Runs a request, and cancels it after the timeout. Callers recognise failures by their text: "timeout of … ms
   * exceeded", "canceled" or "Network Error".
   */
  async function runRequest<T>(
    id: number,
    timeout: number | undefined,
    work: (signal: AbortSignal) => Promise<T>,
  ): Promise<T> {
    const controller = new AbortController();
    controllers.set(id, controller);
    const cancelTimeout =
      timeout && startTimeout(timeout, () => controller.abort(`timeout of ${timeout} ms exceeded`));
    try {
      return await work(controller.signal);
    } catch (error) {
      if (error instanceof FileFailure) throw error.cause;
      throw new Error(controller.signal.aborted ? controller.signal.reason : 'Network Error');
    } finally {
      if (cancelTimeout) cancelTimeout();
      controllers.delete(id);
    }
  }

  const abortAll = (reason: string) => {
    for (const controller of controllers.values()) controller.abort(reason);
  };

  return {
    calls: {
      httpRequest: (id, request) =>
        runRequest(id, request.timeout, async (signal) => {
          const response = await send(network, request, signal);
          const decoder = createDecoder(response);
          const [body] = await Promise.all([readWhole(decoder), pipeline(response, decoder, { signal })]);
          return { status: response.statusCode ?? 0, headers: headersOf(response), body };
        }),
      httpDownload: (id, request, path) =>
        runRequest(id, request.timeout, async (signal) => {
          await documents.locate(path).catch(failFile); // fails before anything is fetched
          const response = await send(network, request, signal);
          const status = response.statusCode ?? 0;
          if (status < 200 || status > 299) {
            response.destroy();
            return { status, bytes: 0 };
          }
          // A gateway or a hotel's Wi-Fi login may send an HTML page in place of the file. If the page were saved as a
          // sound or firmware, the real file would never be fetched.
          if (response.headers['content-type']?.startsWith('text/html')) {
            response.destroy();
            throw new Error('The server sent a web page instead of the file');
          }
          const unfinished = incoming.newPath();
          const file = createWriteStream(unfinished, { flags: 'wx', mode: 0o600, flush: true });
          const progress = createProgressCounter(
            (received, total) => page.downloadProgress(id, received, total),
            response,
          );
          try {
            await pipeline(response, progress, createDecoder(response), file, { signal }).catch((error) => {
              if (DISK_FAILURES.has(error.code)) failFile(error);
              throw error;
            });
            await documents.adopt(unfinished, path).catch(failFile);
            return { status, bytes: file.bytesWritten };
          } finally {
            // Waits until the file is closed. If the download fails right away, `rm` could otherwise run before the
            // file is created.
            if (!file.closed) await new Promise<void>((resolve) => file.once('close', resolve));
            await rm(unfinished, { force: true });
          }
        }),
      async httpCancel(id) {
        controllers.get(id)?.abort('canceled');
      },
    },
    disconnect: () => abortAll('Network Error'),
    close: () => abortAll('canceled'),
  };
}

/** An error of the phone's own file system, which must not be reported as a network error. */
class FileFailure extends Error {}
const failFile = (cause: unknown): never => {
  throw new FileFailure('', { cause });
};

async function send(network: Network, request: HttpRequest, signal: AbortSignal): Promise<IncomingMessage> {
  let { url, method, body } = request;
  let headers = { ...request.headers };
  for (let redirects = 0; ; redirects++) {
    const response = await sendOnce(network, new URL(url), { method, headers, body }, signal);
    const status = response.statusCode ?? 0;
    const { location } = response.headers;
    if (!REDIRECTS.has(status) || !location) return response;
    response.destroy();
    if (redirects === MAX_REDIRECTS) throw new Error('Too many redirects');
    const next = new URL(location, url);
    // Credentials must not follow a redirect to another host.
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
      // Discards unsent data, which could otherwise still arrive after the request was aborted.
      const { socket } = sent;
      if (socket && !socket.connecting && !(socket instanceof TLSSocket)) socket.resetAndDestroy();
      sent.destroy(new Error('aborted'));
    };
    signal.addEventListener('abort', end);
    sent.on('close', () => signal.removeEventListener('abort', end));
    const content = typeof body === 'string' ? Buffer.from(body) : body;
    // For methods that rarely have a body, such as DELETE, Node doesn't add this header.
    if (content) sent.setHeader('Content-Length', content.length);
    sent.end(content);
  });
}

/** Decompresses the response, since some servers compress it without being asked. */
function createDecoder({ headers }: IncomingMessage): Duplex {
  const isCompressed = ['gzip', 'deflate'].includes(headers['content-encoding'] ?? '');
  // A response without a body may still have a `Content-Encoding` header, so an early end is no error.
  return isCompressed ? createUnzip({ finishFlush: constants.Z_SYNC_FLUSH }) : new PassThrough();
}

async function readWhole(source: AsyncIterable<Buffer>): Promise<Uint8Array> {
  const chunks: Buffer[] = [];
  let length = 0;
  for await (const chunk of source) {
    length += chunk.length;
    if (length > MAX_RESPONSE_BYTES)
      throw new Error(`The response is longer than ${MAX_RESPONSE_BYTES} bytes`);
    chunks.push(chunk);
  }
  return Buffer.concat(chunks);
}

function createProgressCounter(
  onProgress: (received: number, total: number | null) => void,
  response: IncomingMessage,
) {
  const total = Number(response.headers['content-length']) || null;
  return async function* (source: AsyncIterable<Buffer>) {
    let received = 0;
    let lastReportAt = 0;
    for await (const chunk of source) {
      received += chunk.length;
      const now = Date.now();
      if (now - lastReportAt >= PROGRESS_INTERVAL || received === total) {
        lastReportAt = now;
        onProgress(received, total);
      }
      yield chunk;
    }
  };
}

function headersOf(response: IncomingMessage): Record<string, string> {
  return Object.fromEntries(
    Object.entries(response.headersDistinct).map(([name, values]) => [name, (values ?? []).join(', ')]),
  );
}
