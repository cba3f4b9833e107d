import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { isInstalled } from './installedApps';
import { startTestPhone, type TestPhone } from './testing/startTestPhone';

let phone: TestPhone;
beforeAll(async () => {
  phone = await startTestPhone({ apps: ['com.example.music'] });
});
afterAll(() => phone.close());

// Developers enter commands such as "npm run phone -- install com.example.voice". They reach the phone as HTTP requests.
describe('a simulated phone that receives a command by HTTP', () => {
  const sendCommand = (word: string, input: unknown) =>
    fetch(`${phone.url}phone/${word}`, {
      method: 'POST',
      headers: { Authorization: `Bearer ${phone.token}` },
      body: JSON.stringify(input),
    });

  it('removes an app', async () => {
    expect(await isInstalled('com.example.music')).toBe(true);

    await sendCommand('remove', 'com.example.music');

    expect(await isInstalled('com.example.music')).toBe(false);
  });

  it('installs an app', async () => {
    expect(await isInstalled('com.example.voice')).toBe(false);

    await sendCommand('install', 'com.example.voice');

    expect(await isInstalled('com.example.voice')).toBe(true);
  });

  it('responds with an error if the name of the app is not a text', async () => {
    expect((await sendCommand('install', 7)).status).toBe(400);
  });
});
