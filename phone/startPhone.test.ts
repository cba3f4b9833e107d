import { join } from 'node:path';
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { startPhone } from './startPhone.ts';
import { type PhoneWithApp, startPhoneWithApp } from './testing/startPhoneWithApp.ts';

let phone: PhoneWithApp;
beforeAll(async () => {
  phone = await startPhoneWithApp();
});
afterAll(() => phone.close());

describe('a phone that can’t start says', () => {
  const start = (options: { port?: number; address?: string }) =>
    startPhone({ folder: join(phone.folder, 'other'), appFolder: phone.folder, ...options });

  it('that its port is in use', async () => {
    await expect(start({ port: phone.port })).rejects.toThrow(`port ${phone.port} is in use`);
  });

  it('that this machine doesn’t have its address', async () => {
    await expect(start({ address: '192.0.2.1' })).rejects.toThrow('no address 192.0.2.1');
  });
});

// Other websites can open the app with a link such as "pmr://link/alexa". The phone turns it into a path of the app.
// Browsers would read "//evil.example" or "/\evil.example" as another website, so the path must have a single slash.
it.each(['pmr://evil.example/x?a=1', 'pmr:////evil.example/x?a=1', 'pmr:///\\evil.example/x?a=1'])(
  'the link %s opens a path of the app, and not another website',
  async (link) => {
    const { status, headers } = await phone.get(`/open?link=${encodeURIComponent(link)}`);

    expect({ status, opened: headers.location }).toEqual({ status: 303, opened: '/evil.example/x?a=1' });
  },
);
