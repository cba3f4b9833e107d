import { once } from 'node:events';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { type PhoneWithApp, startPhoneWithApp } from './testing/startPhoneWithApp.ts';

// The app's page connects to the phone with a WebSocket. Other pages in the same browser must not.

let phone: PhoneWithApp;
beforeAll(async () => {
  phone = await startPhoneWithApp();
});
afterAll(() => phone.close());

const CONNECTED = 'connected';
const REFUSED = 'refused with 403';

it('the page that the phone has served can connect', async () => {
  expect(await tryToConnect()).toBe(CONNECTED);
});

it.each([
  ['another website', 'http://evil.example'],
  ['another port', 'http://127.0.0.1:1'],
  ['a local file', 'null'],
])('a page from %s can’t connect', async (_where, Origin) => {
  expect(await tryToConnect({ headers: { Origin } })).toBe(REFUSED);
});

it('a page can connect through a forwarded port', async () => {
  const headers = { Origin: 'http://localhost:8080', Host: 'localhost:8080' };

  expect(await tryToConnect({ headers })).toBe(CONNECTED);
});

it('a page can’t connect through a foreign name for this machine', async () => {
  const headers = { Origin: 'http://evil.example', Host: 'evil.example' };

  expect(await tryToConnect({ headers })).toBe(REFUSED);
});

// Some forwarders have a name of their own, such as "home.example". They pass it on in the header `X-Forwarded-Host`.
it.each([
  ['the forwarder’s page can connect', 'https://home.example', CONNECTED],
  ['the forwarder’s page can’t connect without HTTPS', 'http://home.example', REFUSED],
  ['another website can’t connect through the forwarder', 'https://evil.example', REFUSED],
])('%s', async (_promise, Origin, outcome) => {
  const headers = { Origin, 'X-Forwarded-Host': 'home.example' };

  expect(await tryToConnect({ headers })).toBe(outcome);
});

it.each([
  ['wrong', 'x'.repeat(32)],
  ['short', 'x'],
])('a page with a %s token can’t connect', async (_what, token) => {
  expect(await tryToConnect({ token })).toBe(REFUSED);
});

/** Connects like the page that the phone has served, except for these headers and this token. */
async function tryToConnect(differences?: { headers?: Record<string, string>; token?: string }) {
  const socket = phone.connect('any-page', differences);
  const outcome = await Promise.race([
    once(socket, 'open').then(() => CONNECTED),
    once(socket, 'unexpected-response').then(([, answer]) => `refused with ${answer.statusCode}`),
  ]);
  socket.on('error', () => {}); // closing a refused connection causes one
  socket.terminate();
  return outcome;
}
