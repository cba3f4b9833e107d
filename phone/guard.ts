import { timingSafeEqual } from 'node:crypto';
import type { IncomingMessage } from 'node:http';

/** Compares in constant time, to prevent timing attacks. */
export function isSecret(text: string, secret: string): boolean {
  const [given, expected] = [Buffer.from(text), Buffer.from(secret)];
  return given.length === expected.length && timingSafeEqual(given, expected);
}

/** Distinguishes the phone's own page from other pages in the same browser. */
export interface Guard {
  /** Whether the `Host` header names this machine. Another name that resolves here may be a DNS rebinding attack. */
  isForUs(request: IncomingMessage): boolean;
  isFromOurPage(request: IncomingMessage): boolean;
  isToken(text: string | undefined): boolean;
}

/** Allows any port, since a port forwarder may use a different one. */
const THIS_MACHINE = /^(localhost|127\.0\.0\.1):\d+$/;

/**
 * Origins that browsers treat as secure. The app runs only on these. Other origins are refused, because an attacker
 * could make their own host name resolve to a port forwarder on this machine.
 */
const TRUSTED = /^https:|^http:\/\/(127\.0\.0\.1|(.+\.)?localhost)(:\d+)?$/;

export const createGuard = (token: string): Guard => ({
  isForUs: ({ headers }) => THIS_MACHINE.test(headers.host ?? ''),
  isFromOurPage({ headers }) {
    const { origin = '', host, 'x-forwarded-host': forwardedHost } = headers;
    const name = origin.replace(/^https?:\/\//, '');
    // Port forwarders with their own host name send `X-Forwarded-Host`. A web page can't set this header.
    return name === host || (TRUSTED.test(origin) && name === forwardedHost);
  },
  isToken: (text = '') => isSecret(text, token),
});
