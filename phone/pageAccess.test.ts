/*
 * Opens WebSocket connections to one running phone with varied headers or tokens, and checks
 * whether the phone accepts or refuses each handshake. The tests share that phone, which starts
 * before them and closes after them. Each case passes only its differences to `tryToConnect`,
 * which turns the outcome into a short text to compare.
 */
import { once } from 'node:events';
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { type PhoneWithApp, startPhoneWithApp } from './testing/startPhoneWithApp.ts';

// The app's page connects to the phone with a WebSocket. Other pages in the same browser must not.

let phone: PhoneWithApp;
beforeAll(async () => {
  phone = await startPhoneWithApp();
});
afterAll(() => phone.close());

describe('a page can connect', () => {
  it.each([
    ['if the phone has served it', {}],
    ['through a forwarded port', { Origin: 'http://localhost:8080', Host: 'localhost:8080' }],
    // Such forwarders pass their name on in the header `X-Forwarded-Host`.
    [
      'through a forwarder with a name of its own',
      { Origin: 'https://home.example', 'X-Forwarded-Host': 'home.example' },
    ],
  ])('%s', async (_where, headers) => {
    expect(await tryToConnect({ headers })).toBe('connected');
  });
});

describe('a page can’t connect', () => {
  // Each row keeps the usual token, so only the headers can cause the refusal. Port 1 is there
  // because an origin includes its port, not just its host.
  it.each([
    ['from another website', { Origin: 'http://evil.example' }],
    ['from another port', { Origin: 'http://127.0.0.1:1' }],
    ['from a local file', { Origin: 'null' }],
    ['through a foreign name for this machine', { Origin: 'http://evil.example', Host: 'evil.example' }],
    [
      'through a forwarder without HTTPS',
      { Origin: 'http://home.example', 'X-Forwarded-Host': 'home.example' },
    ],
    [
      'from another website through a forwarder',
      { Origin: 'https://evil.example', 'X-Forwarded-Host': 'home.example' },
    ],
  ])('%s', async (_where, headers) => {
    expect(await tryToConnect({ headers })).toBe('refused with 403');
  });

  // No headers are changed here, so the token alone decides.
  it.each([
    ['wrong', 'x'.repeat(32)],
    ['short', 'x'],
  ])('with a %s token', async (_what, token) => {
    expect(await tryToConnect({ token })).toBe('refused with 403');
  });
});

async function tryToConnect(differences: { headers?: object; token?: string }) {
  const socket = phone.connect('any-page', differences);
  // `ws` emits "unexpected-response" when the server answers the handshake with a normal HTTP
  // status, such as 403. If the connection fails without an answer, `once` rejects and the test
  // fails.
  const outcome = await Promise.race([
    once(socket, 'open').then(() => 'connected'),
    once(socket, 'unexpected-response').then(([, answer]) => `refused with ${answer.statusCode}`),
  ]);
  socket.on('error', () => {}); // closing a refused connection causes one
  socket.terminate();
  return outcome;
}
