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

/** At any port: whoever forwards it may have taken another one. */
const THIS_MACHINE = /^(localhost|127\.0\.0\.1):\d+$/;

/**
 * Where browsers trust a page; the app runs nowhere else. Any other name may be led to a forwarder on this machine, by
 * whoever has that name.
 */
const TRUSTED = /^https:|^http:\/\/(127\.0\.0\.1|(.+\.)?localhost)(:\d+)?$/;

export const createGuard = (token: string): Guard => ({
  isForUs: ({ headers }) => THIS_MACHINE.test(headers.host ?? ''),
  isFromOurPage({ headers }) {
    const { origin = '', host, 'x-forwarded-host': forwardedHost } = headers;
    const name = origin.replace(/^https?:\/\//, '');
    // Who forwards the page under a name of his own says so. No page can.
    return name === host || (TRUSTED.test(origin) && name === forwardedHost);
  },
  isToken: (text = '') => isSecret(text, token),
});
