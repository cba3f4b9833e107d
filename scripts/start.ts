import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { parseArgs } from 'node:util';
import { build } from 'vite';
import { isLoopback } from '../phone/hosts.ts';
import { canPing } from '../phone/ping.ts';
import { type Phone, type PhoneOptions, startPhone } from '../phone/startPhone.ts';
import { HOME_PASSWORD } from '../simulated-home/air/air.ts';
import { DataFile } from '../simulated-home/dataFile.ts';
import { isProduct } from '../simulated-home/devices/products.ts';
import type { Home } from '../simulated-home/home.ts';
import { HOME_WIFI, type Household } from '../simulated-home/householdRecords.ts';
import { moveIn } from '../simulated-home/moveIn.ts';
import { startHome } from '../simulated-home/startHome.ts';
import { readTimezone } from '../simulated-home/timezone.ts';
import { getDeviceTimeZone } from '../src/devices/timeZones/getDeviceTimeZone.ts';
import { lineForHome } from './lineForHome.ts';
import { writeContent } from './writeContent.ts';

/**
 * Builds the app and brings up everything it needs: one or more phones and a home to try it in.
 * `npm start -- --phones 2` adds a second phone; `--data FOLDER` keeps accounts and devices elsewhere;
 * `--position 48.14,11.58` takes the phones to another place and lets the app know it; `--address 192.168.1.20`
 * puts the first one into the network where this machine has that address.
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

const say = (line: string) => console.log(line);

/** By which routines go. A device may have been set up elsewhere: the app, too, goes by what most were told. */
function timeAtHome({ clock, household }: Home): string {
  const rules = household.devices.map(({ timezone }) => timezone);
  const count = (rule: string) => rules.filter((other) => other === rule).length;
  const [rule = ''] = rules.toSorted((one, other) => count(other) - count(one));
  const now = clock.now();
  return new Date(now + readTimezone(rule)(now)).toISOString().slice(11, 16);
}

function wholeNumber(name: string, text: string, least: number, most: number): number {
  const value = Number(text);
  if (Number.isInteger(value) && value >= least && value <= most) return value;
  throw new Error(`--${name} takes a whole number from ${least} to ${most}`);
}

function readPosition(position: string | undefined): Partial<PhoneOptions> {
  if (position === undefined) return {};
  const [latitude = 91, longitude = 181, ...more] = position.split(',').map(Number);
  if (Math.abs(latitude) <= 90 && Math.abs(longitude) <= 180 && more.length === 0)
    return { position: { latitude, longitude }, locationPermission: 'granted' };
  throw new Error('--position takes two numbers of degrees, such as 48.14,11.58');
}

/** Products come and go with the code; what was stored before stays. */
function checkProducts(data: string): void {
  const file = join(data, 'home', 'household.json');
  const { devices } = new DataFile<Pick<Household, 'devices'>>(file, () => ({ devices: [] })).value;
  const stranger = devices.find(({ productId }) => !isProduct(productId));
  if (stranger)
    throw new Error(
      `The folder ${data} holds a device of the unknown product ${stranger.productId}: move that folder away to start afresh`,
    );
}

async function start(): Promise<() => Promise<void>> {
  const running: (Phone | Home)[] = [];
  const stop = async () => {
    await Promise.all(running.splice(0).map((part) => part.close()));
  };
  try {
    const options = readOptions();
    const phones = wholeNumber('phones', options.phones, 1, 20);
    const port = wholeNumber('port', options.port, 1, 65_000);
    const place = readPosition(options.position);
    checkProducts(options.data);
    say('Building the app …');
    await Promise.all([build({ logLevel: 'warn' }), writeContent()]);
    const folder = join(options.data, 'home');
    const hasMemories = existsSync(join(folder, 'devices.json'));
    // Windows has no files of time zones: there, devices were told what the app would tell them.
    const timezone = process.platform === 'win32' ? getDeviceTimeZone() : undefined;
    const home = await startHome({ folder, log: say, timezone });
    running.push(home);
    if (!hasMemories) await moveIn(home);

    const { email, password } = home.cloud.demoAccount;
    say('');
    for (let number = 1; number <= phones; number++) {
      const phone = await startPhone({
        port: port + number - 1,
        folder: join(options.data, `phone-${number}`),
        address: (number === 1 && options.address) || `127.0.10.${number + 1}`,
        appFolder: 'dist',
        home: home.controlUrl,
        trusted: home.cloud.certificate,
        ...place,
      });
      running.push(phone);
      say(`${phones === 1 ? 'Open the app' : `Phone ${number}`}:  ${phone.url}`);
    }
    if (options.address && !isLoopback(options.address) && !(await canPing()))
      say('A lamp that falls silent will not show as away: this machine lacks the program "ping".');
    say(`Sign in with:  ${email}  and  ${password}`);
    say(`Wi-Fi at home:  ${HOME_WIFI}  with the password  ${HOME_PASSWORD}`);
    say(`Time at home:  ${timeAtHome(home)}`);
    say(`A new lamp to set up:  ${lineForHome(folder)} -- unpack "Hall lamp" @tovra.lighting.rgb-cw-ww.e27`);
    say('End with Ctrl-C. The home tells what its devices do:\n');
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
