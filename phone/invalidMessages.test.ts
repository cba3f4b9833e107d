import { once } from 'node:events';
import { pack, unpack } from 'msgpackr';
import { afterAll, beforeAll, describe, expect, it, onTestFinished, vi } from 'vitest';
import { type PhoneWithApp, startPhoneWithApp } from './testing/startPhoneWithApp.ts';

// The app's page calls the phone over a WebSocket. A call is a packed object with the type "q", an id (i), the name of the
// method (m) and its arguments (a). The phone sends back the id and the result (r).

let phone: PhoneWithApp;
beforeAll(async () => {
  phone = await startPhoneWithApp();
});
afterAll(() => phone.close());

describe('the phone still answers a page of the app that has sent', () => {
  it.each([
    ['a text', 'no bytes'],
    ['bytes in another format', Buffer.from([0xc1, 0xff, 0xd9])],
    ['an empty message', pack(null)],
    ['a number', pack(7)],
    ['a call without a method', pack({ t: 'q' })],
    ['arguments that are no list', pack({ t: 'q', m: 'tcpWrite', a: 5 })],
    ['a request without a URL', pack({ t: 'q', m: 'httpRequest', a: [] })],
  ])('%s', async (_what, invalidMessage) => {
    vi.spyOn(console, 'error').mockReturnValue(); // the phone logs each invalid message
    const page = phone.connect('any-page');
    onTestFinished(() => page.terminate());
    await once(page, 'open');
    const answers: object[] = [];
    page.on('message', (bytes: Buffer) => answers.push(unpack(bytes)));

    page.send(invalidMessage);
    page.send(pack({ t: 'q', i: 'valid call', m: 'facts', a: [] }));

    await expect.poll(() => answers).toMatchObject([{ i: 'valid call', r: { hasCamera: true } }]);
  });
});
