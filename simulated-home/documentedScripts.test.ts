import { execFile, spawn } from 'node:child_process';
import { symlinkSync, writeFileSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { createInterface } from 'node:readline';
import { promisify } from 'node:util';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { encryptAnnouncement } from './devices/cipher.ts';
import { devicesPage, readScripts } from './testing/devicesPage.ts';
import { startTestHome, type TestHome } from './testing/startTestHome.ts';

// Runs the scripts in docs/devices.md as the page tells its readers to.

let home: TestHome;
/** The arguments of most scripts: the address of the cloud, and an account. */
let login: string[];
/** An address for scripts that act as a phone at home. */
let phoneAddress: string;
beforeEach(async () => {
  home = await startTestHome();
  login = [home.cloud.url, home.cloud.demoAccount.email, home.cloud.demoAccount.password];
  phoneAddress = `${home.subnet}.202`;
  // Some scripts import packages that their readers have to install.
  symlinkSync(resolve('node_modules'), join(home.folder, 'node_modules'));
});
afterEach(() => home.close());

it('the script for the encrypted link turns the kitchen lamp on', async () => {
  const [script] = readScripts('The encrypted link');

  const output = await run(script!, ...login, phoneAddress);

  expect(output).toMatchObject([{ type: 'status', status: 'on', brightness: { percentage: 40 } }]);
  expect(home.device('Kitchen lamp').state).toMatchObject({ status: 'on' });
});

describe('the script for requests over HTTP', () => {
  const turnsGreen = { type: 'status', status: 'on', color: { red: 0, green: 255, blue: 0 } };

  /** Runs the script with the shorter scripts of another section appended, as the page suggests. */
  const runWith = (section: string) =>
    run([...readScripts('Requests over HTTP'), ...readScripts(section)].join(''), ...login);

  it('can also start and stop an effect', async () => {
    const output = await runWith('What devices do by themselves');

    const [started, stopped] = [{ type: 'success' }, { type: 'success' }];
    expect(output).toMatchObject([turnsGreen, started, stopped]);
  });

  it('can also make the lamp orange with the music', async () => {
    const output = await runWith('Music');

    const [started, stopped] = [{ external: { mode: 'EXT_UDP' } }, { external: { mode: 'EXT_OFF' } }];
    expect(output).toMatchObject([turnsGreen, started, stopped]);
    const orange = [255, 128, 0];
    expect(home.device('Sofa lamp').journal.list('music').at(-1)).toMatchObject({ body: [2, 5, ...orange] });
  });

  it('can also install new firmware, with which the lamp restarts', async () => {
    const lamp = home.device('Sofa lamp');
    const connections: boolean[] = [];
    home.cloud.devices.on('connected', ({ deviceId }, isConnected) => {
      if (deviceId === lamp.deviceId) connections.push(isConnected);
    });

    const output = await runWith('Firmware');

    const installed = { type: 'success' };
    expect(output).toMatchObject([turnsGreen, installed]);
    await expect.poll(() => connections).toEqual([false, true]);
  });
});

describe('the script of a custom lamp', () => {
  const devicesInAccount = () => home.cloud.storedAccount.settings.devices;

  const startCustomLamp = async () => {
    const lamp = start(readScripts('A device of your own')[0]!, ...login);
    await expect.poll(devicesInAccount).toContainEqual(expect.objectContaining({ name: 'Workshop lamp' }));
    return lamp;
  };

  /** Turns the custom lamp on with the script for the encrypted link, which names another lamp. */
  const turnOnCustomLamp = () => {
    const [script] = readScripts('The encrypted link');
    return run(script!.replace('Kitchen lamp', 'Workshop lamp'), ...login, phoneAddress);
  };

  it('adds it to the account, and does what a phone asks', async () => {
    const otherDevices = devicesInAccount();
    const lamp = await startCustomLamp();
    try {
      const newState = { status: 'on', brightness: { percentage: 40 } };
      expect(await turnOnCustomLamp()).toMatchObject([{ type: 'status', ...newState }]);
      expect(await lamp.readLine()).toMatchObject(newState);
      expect(devicesInAccount()).toHaveLength(otherDevices.length + 1);
    } finally {
      lamp.stop();
    }
  });

  it('uses the same key after a restart, because phones have stored it', async () => {
    (await startCustomLamp()).stop();
    const devices = devicesInAccount();

    const restartedLamp = await startCustomLamp();
    try {
      expect(await turnOnCustomLamp()).toMatchObject([{ type: 'status', status: 'on' }]);
      expect(devicesInAccount()).toEqual(devices);
    } finally {
      restartedLamp.stop();
    }
  });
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

// The page shows an announcement with an encrypted state ("state=lFeI…"). Below it says: "With the key `0011…` this one
// reads `1;rgb;…`".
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
