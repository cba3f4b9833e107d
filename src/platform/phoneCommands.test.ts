/*
 * Checks the commands that change a simulated phone from outside the app. Each test posts a
 * command over HTTP, then looks through the app's own functions at what has changed, or that
 * nothing has after a refusal. Every test gets a new phone with one installed app.
 */
import { afterEach, beforeEach, describe, expect, it, onTestFinished } from 'vitest';
import { isInstalled } from './installedApps';
import { getWifiName, type NetworkState, onNetworkChange } from './network';
import { startTestPhone, type TestPhone } from './testing/startTestPhone';

// Developers enter commands such as "npm run phone -- install com.example.voice". They reach the simulated phone as HTTP
// requests.

let phone: TestPhone;
beforeEach(async () => {
  phone = await startTestPhone({ apps: ['com.example.music'] });
});
afterEach(() => phone.close());

/**
 * The default token is read at each call, so it belongs to the phone of the current test. The
 * input is sent as JSON, which keeps the number 7 distinct from the text "7".
 */
const sendCommand = (word: string, input: unknown, token = phone.token) =>
  fetch(`${phone.url}phone/${word}`, {
    method: 'POST',
    headers: { Authorization: `Bearer ${token}` },
    body: JSON.stringify(input),
  });

describe('a command', () => {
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

  it('changes the phone’s network, and the app is notified', async () => {
    // Starts without a network, so that the command causes a real change. An event about this
    // first step may still arrive, which is why only the latest state is compared below.
    phone.setNetwork({ type: 'none' });
    const states: NetworkState[] = [];
    onTestFinished(onNetworkChange((state) => states.push(state)));

    const response = await sendCommand('network', { type: 'wifi', wifiName: 'Garden' });

    expect(response.status).toBe(200);
    await expect
      .poll(() => states.at(-1))
      .toMatchObject({ type: 'wifi', isInternetReachable: true, ipAddress: phone.address });
    expect(await getWifiName()).toBe('Garden');
  });

  it('is refused without the phone’s token', async () => {
    const response = await sendCommand('network', { wifiName: 'Garden' }, 'guessed-token');

    expect(response.status).toBe(403);
    expect(await getWifiName()).toBe('Home'); // as before
  });

  it('is refused if the name of a Wi-Fi is a number', async () => {
    const response = await sendCommand('network', { wifiName: 7 });

    expect(response.status).toBe(400);
    expect(await getWifiName()).toBe('Home'); // as before
  });

  it('is refused if the name of an app is a number', async () => {
    // Sent with the valid token, so the refusal is about the input: 400 here, but 403 for a wrong
    // token.
    expect((await sendCommand('install', 7)).status).toBe(400);
  });
});
