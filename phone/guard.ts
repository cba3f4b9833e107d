import { timingSafeEqual } from 'node:crypto';
import type { IncomingMessage } from 'node:http';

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
  const expected = Buffer.from(token);
  return {
    isForUs: ({ headers }) => hosts.has(headers.host ?? ''),
    isFromOurPage: ({ headers }) => origins.has(headers.origin ?? ''),
    isToken(text = '') {
      const given = Buffer.from(text);
      return given.length === expected.length && timingSafeEqual(given, expected);
    },
  };
}
