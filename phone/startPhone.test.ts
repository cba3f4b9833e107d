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
