import { once } from 'node:events';
import { pack, unpack } from 'msgpackr';
import { afterAll, beforeAll, describe, expect, it, onTestFinished, vi } from 'vitest';
import { type PhoneWithApp, packCall, startPhoneWithApp } from './testing/startPhoneWithApp.ts';

// The app's page calls the phone's methods over a WebSocket. The phone sends back the id of each call (`i`) and the result
// (`r`).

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
    ['a call without a method', packCall({})],
    ['arguments that are no list', packCall({ method: 'tcpWrite', args: 5 })],
    ['a request without a URL', packCall({ method: 'httpRequest', args: [] })],
  ])('%s', async (_what, invalidMessage) => {
    vi.spyOn(console, 'error').mockReturnValue(); // the phone logs each invalid message
    const page = phone.connect('any-page');
    onTestFinished(() => page.terminate());
    await once(page, 'open');
    const answers: object[] = [];
    page.on('message', (bytes: Buffer) => answers.push(unpack(bytes)));

    page.send(invalidMessage);
    page.send(packCall({ id: 'valid call', method: 'facts', args: [] }));

    await expect.poll(() => answers).toMatchObject([{ i: 'valid call', r: { hasCamera: true } }]);
  });
});
