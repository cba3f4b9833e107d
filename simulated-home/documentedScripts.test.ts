import { execFile, spawn } from 'node:child_process';
import { symlinkSync, writeFileSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { createInterface } from 'node:readline';
import { promisify } from 'node:util';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { encryptAnnouncement } from './devices/cipher.ts';
import { devicesPage, readScripts } from './testing/devicesPage.ts';
import { startTestHome, type TestHome } from './testing/startTestHome.ts';

/** Runs the scripts in docs/devices.md as the page tells its readers to. */

let home: TestHome;
/** The arguments of most scripts: the address of the cloud, and an account. */
let login: string[];
beforeEach(async () => {
  home = await startTestHome();
  login = [home.cloud.url, home.cloud.demoAccount.email, home.cloud.demoAccount.password];
  // Some scripts import packages that their readers have to install.
  symlinkSync(resolve('node_modules'), join(home.folder, 'node_modules'));
});
afterEach(() => home.close());

it('the script for the encrypted link turns the kitchen lamp on', async () => {
  const [script] = readScripts('The encrypted link');

  const output = await run(script!, ...login, `${home.subnet}.202`);

  expect(output).toMatchObject([{ type: 'status', status: 'on', brightness: { percentage: 40 } }]);
  expect(home.device('Kitchen lamp').state).toMatchObject({ status: 'on' });
});

it('the script for requests over HTTP controls the sofa lamp, with the shorter scripts appended', async () => {
  const lamp = home.device('Sofa lamp');
  const connections: boolean[] = [];
  home.cloud.devices.on('connected', ({ deviceId }, isConnected) => {
    if (deviceId === lamp.deviceId) connections.push(isConnected);
  });

  const output = await run(
    [
      ...readScripts('Requests over HTTP'),
      ...readScripts('What devices do by themselves'),
      ...readScripts('Music'),
      ...readScripts('Firmware'),
    ].join(''),
    ...login,
  );

  expect(output).toMatchObject([
    { type: 'status', status: 'on', color: { red: 0, green: 255, blue: 0 } },
    // The effect starts and stops.
    { type: 'success' },
    { type: 'success' },
    // The music starts and stops.
    { type: 'status', external: { mode: 'EXT_UDP' } },
    { type: 'status', external: { mode: 'EXT_OFF' } },
    // The firmware is installed.
    { type: 'success' },
  ]);
  expect(lamp.journal.list('music').at(-1)).toMatchObject({ body: [2, 5, 255, 128, 0] });
  // The lamp restarts with the new firmware.
  await expect.poll(() => connections).toEqual([false, true]);
});

it("the script of a custom lamp joins the account, obeys the page's client, and keeps its key", async () => {
  const [customLamp] = readScripts('A device of your own');
  const [client] = readScripts('The encrypted link');
  const clientForLamp = client!.replace('Kitchen lamp', 'Workshop lamp');
  const devicesInAccount = () => home.cloud.storedAccount.settings.devices;
  const demoDevices = devicesInAccount();
  const newState = { status: 'on', brightness: { percentage: 40 } };

  const startAndControl = async () => {
    const lamp = start(customLamp!, ...login);
    try {
      await expect.poll(devicesInAccount).toHaveLength(demoDevices.length + 1);
      const output = await run(clientForLamp, ...login, `${home.subnet}.202`);
      expect(output).toMatchObject([{ type: 'status', ...newState }]);
      expect(await lamp.readLine()).toMatchObject(newState);
    } finally {
      lamp.stop();
    }
  };
  await startAndControl();
  const { aesKey } = devicesInAccount().at(-1)!;

  await startAndControl();

  // Phones have stored the key.
  expect(devicesInAccount().at(-1)).toMatchObject({ name: 'Workshop lamp', aesKey });
});

it('the script for a setup over Wi-Fi gives a new lamp its keys and the network', async () => {
  const lamp = await home.unpack({
    name: 'New lamp',
    productId: '@tovra.lighting.rgb-cw-ww.e27',
    hardwareRevision: '3',
    firmwareVersion: 'V1.1.1.310',
  });

  const [found, keys] = await run(readScripts('Over Wi-Fi')[0]!, lamp.address);

  expect(found).toMatchObject({ type: 'scan_wifi_results', ident: { unit_id: lamp.deviceId } });
  await expect.poll(() => lamp.connected).toBe(true);
  expect(keys).toEqual({ access_token: lamp.record.accessToken, aes_key: lamp.record.aesKey });
});

it('the script for events prints what happens in the home', async () => {
  const listener = start(readScripts('Events')[0]!, ...login);
  try {
    const { smoId } = home.cloud.storedAccount;
    await expect.poll(() => home.cloud.io.sockets.adapter.rooms.get(smoId)?.size).toBe(1);

    home.device('Sofa lamp').change({ status: 'on' });

    expect(await listener.readLine()).toMatchObject([
      'deviceState',
      { deviceId: home.device('Sofa lamp').deviceId },
    ]);
  } finally {
    listener.stop();
  }
});

it('the announced state is the one that the page explains', () => {
  const [, announced] = /^state=(.+)$/m.exec(devicesPage)!;
  const [, key, text] = /With the key `(\w+)` this one reads `(.+?)`/.exec(devicesPage)!;

  expect(encryptAnnouncement(key!, text!)).toBe(announced);
});

function saveScript(script: string): string {
  const file = join(home.folder, `script-${Math.random()}.mjs`);
  writeFileSync(file, script);
  return file;
}

/** Runs a script to its end. Returns the JSON in each line of its output. */
async function run(script: string, ...args: string[]): Promise<unknown[]> {
  const { stdout } = await promisify(execFile)(process.execPath, [saveScript(script), ...args]);
  return stdout
    .trim()
    .split('\n')
    .map((line) => JSON.parse(line));
}

/** Starts a script that doesn't end on its own. */
function start(script: string, ...args: string[]) {
  const child = spawn(process.execPath, [saveScript(script), ...args], {
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  const lines = createInterface(child.stdout)[Symbol.asyncIterator]();
  return {
    /** Resolves to the JSON in the next line of the output. */
    readLine: async () => JSON.parse((await lines.next()).value),
    stop: () => child.kill(),
  };
}
