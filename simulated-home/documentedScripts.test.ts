import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { encryptAnnouncement } from './devices/cipher.ts';
import { readAnnouncement } from './testing/devicesPage.ts';
import { type HomeForScripts, startHomeForScripts } from './testing/startHomeForScripts.ts';

// The page docs/devices.md shows developers how to control devices. In some of its sections, there is a script that they
// can run. It sends messages to a device, and prints the answers. These tests run the scripts in a simulated home.

let home: HomeForScripts;
beforeEach(async () => {
  home = await startHomeForScripts();
});
afterEach(() => home.close());

it('the script in "The encrypted link" switches the kitchen lamp on, with 40 %', async () => {
  const answers = await home.runScript('The encrypted link');

  const newState = { status: 'on', brightness: { percentage: 40 } };
  expect(answers).toMatchObject([{ type: 'status', ...newState }]);
  expect(home.device('Kitchen lamp').state).toMatchObject(newState);
});

it('the script in "Requests over HTTP" turns the sofa lamp green', async () => {
  const answers = await home.runScript('Requests over HTTP');

  const newState = { status: 'on', color: { red: 0, green: 255, blue: 0 } };
  expect(answers).toMatchObject([{ type: 'status', ...newState }]);
  expect(home.device('Sofa lamp').state).toMatchObject(newState);
});

// The page says that its short scripts continue the one above. So they run after it, with the same lamp.
describe('the short script for the sofa lamp', () => {
  it('in "What devices do by themselves" starts an effect, and then stops it', async () => {
    const [started, stopped, ...others] = await home.runShortScript('What devices do by themselves');

    expect(started).toMatchObject({ type: 'success' });
    expect(stopped).toMatchObject({ type: 'success' });
    expect(others).toEqual([]);
  });

  it('in "Music" makes the lamp follow the music, sends it orange, and then ends the music', async () => {
    const [started, ended, ...others] = await home.runShortScript('Music');

    expect(started).toMatchObject({ external: { mode: 'EXT_UDP' } });
    expect(ended).toMatchObject({ external: { mode: 'EXT_OFF' } });
    expect(others).toEqual([]);
    const [red, green, blue] = [255, 128, 0];
    const lastPacket = home.device('Sofa lamp').journal.list('music').at(-1);
    expect(lastPacket).toMatchObject({ body: [2, 5, red, green, blue] }); // all packets begin with 2 and 5
  });

  it('in "Firmware" installs new firmware, with which the lamp restarts', async () => {
    const lamp = home.device('Sofa lamp');
    const connections: string[] = [];
    home.cloud.devices.on('connected', ({ deviceId }, isConnected) => {
      if (deviceId === lamp.deviceId) connections.push(isConnected ? 'connected' : 'disconnected');
    });

    const answers = await home.runShortScript('Firmware');

    expect(answers).toMatchObject([{ type: 'success' }]);
    await expect.poll(() => connections).toEqual(['disconnected', 'connected']);
  });
});

it('the script in "Over Wi-Fi" sets up a new lamp: it sends the lamp its keys, and the name of the Wi-Fi', async () => {
  const lamp = await home.unpack({
    name: 'New lamp',
    productId: '@tovra.lighting.rgb-cw-ww.e27',
    hardwareRevision: '3',
    firmwareVersion: 'V1.1.1.310',
  });

  const [answer, sentKeys] = await home.runScript('Over Wi-Fi', [lamp.address]);

  expect(answer).toMatchObject({ type: 'scan_wifi_results', ident: { unit_id: lamp.deviceId } });
  await expect.poll(() => lamp.connected).toBe(true);
  expect(sentKeys).toEqual({ access_token: lamp.record.accessToken, aes_key: lamp.record.aesKey });
});

it('the script in "Events" prints what happens in the home', async () => {
  const lamp = home.device('Sofa lamp');
  const script = await home.startEventScript();

  lamp.change({ status: 'on' });

  expect(await script.readLine()).toMatchObject(['deviceState', { deviceId: lamp.deviceId }]);
});

// Lamps announce their state in encrypted form. The page shows an example, with its key and the state in plain text.
it('the page’s example of an announcement is encrypted correctly', () => {
  const { key, state, encryptedState } = readAnnouncement();

  expect(encryptAnnouncement(key, state)).toBe(encryptedState);
});
