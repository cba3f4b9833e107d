import { timingSafeEqual } from 'node:crypto';
import type { IncomingMessage } from 'node:http';

/** Takes as long whatever the text says, so that nobody can guess the secret piece by piece. */
export function isSecret(text: string, secret: string): boolean {
  const [given, expected] = [Buffer.from(text), Buffer.from(secret)];
  return given.length === expected.length && timingSafeEqual(given, expected);
}

/** Tells the phone's own page from every other page that may run in the same browser. */
export interface Guard {
  /** Whether the request names this machine: a foreign name that leads here is a trick. */
  isForUs(request: IncomingMessage): boolean;
  isFromOurPage(request: IncomingMessage): boolean;
  isToken(text: string | undefined): boolean;
}

export function createGuard(port: number, token: string, allowedOrigins: readonly string[]): Guard {
  const origins = new Set([`http://127.0.0.1:${port}`, `http://localhost:${port}`, ...allowedOrigins]);
  const hosts = new Set([...origins].map((origin) => new URL(origin).host));
  return {
    isForUs: ({ headers }) => hosts.has(headers.host ?? ''),
    isFromOurPage: ({ headers }) => origins.has(headers.origin ?? ''),
    isToken: (text = '') => isSecret(text, token),
  };
}
