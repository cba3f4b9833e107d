import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { parseArgs } from 'node:util';
import { build } from 'vite';
import { isLoopback } from '../phone/hosts.ts';
import { canPing } from '../phone/ping.ts';
import { type Phone, type PhoneOptions, startPhone } from '../phone/startPhone.ts';
import { DataFile } from '../simulated-home/dataFile.ts';
import { isProduct } from '../simulated-home/devices/products.ts';
import type { Home } from '../simulated-home/home.ts';
import { HOME_WIFI, type Household } from '../simulated-home/householdRecords.ts';
import { seedHome } from '../simulated-home/seedHome.ts';
import { startHome } from '../simulated-home/startHome.ts';
import { HOME_PASSWORD } from '../simulated-home/wireless/wifiNetworks.ts';
import { getDeviceTimeZone } from '../src/devices/timeZones/getDeviceTimeZone.ts';
import { getTimeZone } from '../src/platform/timeZone.ts';
import { getHomeCommand } from './getHomeCommand.ts';
import { writeContent } from './writeContent.ts';

/**
 * Builds the app and starts everything that it needs: one or more phones, and a simulated home. `npm start --` takes
 * these options:
 * - `--phones 2` starts a second phone.
 * - `--port 8080` serves the app on another port.
 * - `--data FOLDER` stores accounts and devices in another folder.
 * - `--position 48.14,11.58` moves the phones to another place, and allows the app to use their position.
 * - `--address 192.168.1.20` connects the first phone to the network in which this machine has that address.
 */
const readOptions = () =>
  parseArgs({
    options: {
      phones: { type: 'string', default: '1' },
      port: { type: 'string', default: '4600' },
      data: { type: 'string', default: '.data' },
      position: { type: 'string' },
      address: { type: 'string' },
    },
  }).values;

const print = (line: string) => console.log(line);

/** Returns the time that routines follow. */
function timeAtHome({ clock, household }: Home): string {
  const timeZone = household.devices[0]?.timeZoneName;
  return new Intl.DateTimeFormat('en-GB', { timeZone, timeStyle: 'short' }).format(clock.now());
}

function parseWholeNumber(name: string, text: string, least: number, most: number): number {
  const value = Number(text);
  if (Number.isInteger(value) && value >= least && value <= most) return value;
  throw new Error(`--${name} takes a whole number from ${least} to ${most}`);
}

function readPosition(position: string | undefined): Partial<PhoneOptions> {
  if (position === undefined) return {};
  const [latitude = 91, longitude = 181, ...more] = position.split(',').map(Number);
  if (Math.abs(latitude) <= 90 && Math.abs(longitude) <= 180 && more.length === 0)
    return { position: { latitude, longitude }, locationPermission: 'granted' };
  throw new Error('--position takes a latitude and a longitude, such as 48.14,11.58');
}

/** Throws if the stored home has a device whose product this version of the code doesn't know. */
function checkProducts(data: string): void {
  const file = join(data, 'home', 'household.json');
  const { devices } = new DataFile<Pick<Household, 'devices'>>(file, () => ({ devices: [] })).value;
  const unknownDevice = devices.find(({ productId }) => !isProduct(productId));
  if (unknownDevice)
    throw new Error(
      `The folder ${data} contains a device of the unknown product ${unknownDevice.productId}. To start with a new home, rename the folder or choose another one with --data.`,
    );
}

async function start(): Promise<() => Promise<void>> {
  const running: (Phone | Home)[] = [];
  const stop = async () => {
    await Promise.all(running.splice(0).map((part) => part.close()));
  };
  try {
    const options = readOptions();
    const phones = parseWholeNumber('phones', options.phones, 1, 20);
    const port = parseWholeNumber('port', options.port, 1, 65_000);
    const position = readPosition(options.position);
    checkProducts(options.data);
    print('Building the app …');
    await Promise.all([build({ logLevel: 'warn' }), writeContent()]);
    const folder = join(options.data, 'home');
    const hasMemories = existsSync(join(folder, 'devices.json'));
    // Windows has no time zone files, so the devices start with the time zone that the app would send them.
    const timeZone = process.platform === 'win32' && {
      timezone: getDeviceTimeZone(),
      timeZoneName: getTimeZone(),
    };
    const home = await startHome({ folder, log: print, ...timeZone });
    running.push(home);
    if (!hasMemories) await seedHome(home);

    const { email, password } = home.cloud.demoAccount;
    print('');
    for (let number = 1; number <= phones; number++) {
      const phone = await startPhone({
        port: port + number - 1,
        folder: join(options.data, `phone-${number}`),
        address: (number === 1 && options.address) || `127.0.10.${number + 1}`,
        appFolder: 'dist',
        home: home.controlUrl,
        trusted: home.cloud.certificate,
        ...position,
      });
      running.push(phone);
      print(`${phones === 1 ? 'Open the app' : `Phone ${number}`}:  ${phone.url}`);
    }
    if (options.address && !isLoopback(options.address) && !(await canPing()))
      print('This machine has no "ping" command, so a lamp that stops answering will not be shown as away.');
    print(`Sign in with:  ${email}  and  ${password}`);
    print(`Wi-Fi at home:  ${HOME_WIFI}  with the password  ${HOME_PASSWORD}`);
    print(`Time at home:  ${timeAtHome(home)}`);
    print(
      `A new lamp to set up:  ${getHomeCommand(folder)} -- unpack "Hall lamp" @tovra.lighting.rgb-cw-ww.e27`,
    );
    print('End with Ctrl-C. Device log:\n');
    return stop;
  } catch (error) {
    await stop();
    throw error;
  }
}

try {
  const stop = await start();
  for (const signal of ['SIGINT', 'SIGTERM'] as const) {
    process.once(signal, async () => {
      await stop();
      process.exit(0);
    });
  }
} catch (error) {
  console.error(error instanceof Error ? error.message : error);
  process.exit(1);
}
