import { pack } from 'msgpackr';
import { afterAll, beforeAll, describe, expect, it, vi } from 'vitest';
import { openPage, packCall } from './testing/openPage.ts';
import { type PhoneWithApp, startPhoneWithApp } from './testing/startPhoneWithApp.ts';

let phone: PhoneWithApp;
beforeAll(async () => {
  phone = await startPhoneWithApp();
});
afterAll(() => phone.close());

vi.spyOn(console, 'error').mockReturnValue(); // the phone logs each invalid message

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
    const page = await openPage(phone, 'any-page');

    page.send(invalidMessage);

    expect(await page.call('facts')).toMatchObject({ hasCamera: true });
  });
});
