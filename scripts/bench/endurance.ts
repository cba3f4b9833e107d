import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { settingsFor } from '../../journeys/testedApp.ts';
import { startPhone } from '../../phone/startPhone.ts';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice.ts';
import type { Home } from '../../simulated-home/home.ts';
import { startHome } from '../../simulated-home/startHome.ts';
import type { Bench, Row } from './bench.ts';

const SUBNET = '127.0.32';
const PHONE = `${SUBNET}.201`;
const DEVICES = 100;
const MINUTES = 12;
/** How many times faster the page's timers run. Its clock runs at normal speed. */
const SPEED = 20;
/** Memory growth is only measured after this time. Until then, the page may still load data that it keeps. */
const WARM_UP_MINUTES = 5;

const inPageTime = (minutes: number) => (minutes * 60_000) / SPEED;

/**
 * Unplugs and freezes random devices, which are connected to the phone through real sockets. Measures how soon all
 * devices are connected again, and how much the page's memory grows.
 */
export async function endurance({ browser, appFolder, folder }: Bench): Promise<Row[]> {
  const home = await startHome({
    folder: join(folder, 'home'),
    cloudAddress: `${SUBNET}.200:3000`,
    controlAddress: `${SUBNET}.200:3099`,
    deviceSubnet: SUBNET,
  });
  const phone = await startPhone({
    folder: join(folder, 'endurance'),
    address: PHONE,
    appFolder,
    home: home.controlUrl,
    settings: await settingsFor(`${SUBNET}.200:3000`),
  });
  try {
    while (home.devices.length < DEVICES) {
      const isOld = home.devices.length % 2 === 0;
      await home.addDevice({
        name: `Lamp ${home.devices.length}`,
        productId: '@tovra.lighting.cw-ww.e27',
        hardwareRevision: isOld ? '1' : '3',
        firmwareVersion: 'V1.1.1.700',
      });
    }
    const page = await browser.newPage();
    await page.addInitScript((speed) => {
      for (const name of ['setTimeout', 'setInterval'] as const) {
        const start = window[name] as (run: TimerHandler, time: number, ...args: unknown[]) => number;
        Object.assign(window, {
          [name]: (run: TimerHandler, time = 0, ...args: unknown[]) => start(run, time / speed, ...args),
        });
      }
    }, SPEED);
    await page.goto(phone.url);
    await page.evaluate((account) => window.benchPage.connectDevices(account), home.cloud.demoAccount);
    const times = [await reconnectAll(page, home)];

    await interruptAtRandom(home, phone, WARM_UP_MINUTES);
    times.push(await reconnectAll(page, home));
    const before = await heapOf(page);
    await interruptAtRandom(home, phone, MINUTES - WARM_UP_MINUTES);
    times.push(await reconnectAll(page, home));
    const growth = (await heapOf(page)) - before;
    await page.close();
    return [
      { name: `${DEVICES} devices back at home`, values: times, limits: [inPageTime(1), inPageTime(2)] },
      { name: 'memory growth', values: [growth / 1024], limits: [1024, 1024], unit: 'kB' },
    ];
  } finally {
    await phone.close();
    await home.close();
  }
}

const interruptions: ((device: SimulatedDevice) => unknown)[] = [
  (device) => (device.connected ? device.unplug() : device.plugIn()),
  ({ connected, atHome }) => connected && (atHome.connected ? atHome.unplug() : atHome.plugIn()),
  ({ atHome: { faults } }) => (faults.isFrozen ? faults.thaw() : faults.freeze()),
  (device) => device.change({ status: device.state.status === 'on' ? 'off' : 'on' }),
];

const pickRandom = <T>(list: readonly T[]): T => list[Math.floor(Math.random() * list.length)]!;

async function interruptAtRandom(home: Home, phone: { setNetwork(change: object): void }, minutes: number) {
  const end = Date.now() + inPageTime(minutes);
  while (Date.now() < end) {
    for (let times = 0; times < 5; times++) await pickRandom(interruptions)(pickRandom(home.devices));
    if (Math.random() < 0.02) {
      phone.setNetwork({ type: 'cellular', wifiName: null });
      await wait(500);
      phone.setNetwork({ type: 'wifi', wifiName: 'Home' });
    }
    await wait(1_000 / SPEED);
  }
}

/** Ends all interruptions, and returns how long it takes until every device has exactly one local connection. */
async function reconnectAll(page: Page, home: Home): Promise<number> {
  for (const device of home.devices) {
    device.atHome.faults.thaw();
    await device.plugIn();
    await device.atHome.plugIn();
  }
  const start = Date.now();
  for (;;) {
    const connectionStates = await page.evaluate(() => window.benchPage.connectionStates());
    const missing = home.devices.filter(({ deviceId }) => connectionStates[deviceId] !== 'local connected');
    if (missing.length === 0) break;
    if (Date.now() - start > inPageTime(10)) {
      const list = missing.map(({ name, deviceId }) => `${name}: ${connectionStates[deviceId]}`);
      throw new Error(`These devices did not reconnect at home: ${list.join(', ')}`);
    }
    await wait(50);
  }
  const time = Date.now() - start;
  await wait(2_000); // replaced connections may still be closing
  const links = countLinks();
  const expected = home.devices.filter(({ hardwareRevision }) => hardwareRevision === 1).length;
  if (links !== expected) throw new Error(`${links} sockets are open instead of ${expected}`);
  return time;
}

/** Counts the open sockets between the home's devices and the phone's port for incoming connections. */
function countLinks(): number {
  const ESTABLISHED = '01';
  const hex = (address: string) =>
    Buffer.from(address.split('.').map(Number)).reverse().toString('hex').toUpperCase();
  return readFileSync('/proc/net/tcp', 'utf8')
    .split('\n')
    .map((line) => line.trim().split(/\s+/))
    .filter(
      ([, local, remote, state]) =>
        local === `${hex(PHONE)}:0D05` && remote?.slice(2, 8) === hex(SUBNET) && state === ESTABLISHED,
    ).length;
}

async function heapOf(page: Page): Promise<number> {
  const devTools = await page.context().newCDPSession(page);
  await devTools.send('HeapProfiler.collectGarbage');
  const { usedSize } = await devTools.send('Runtime.getHeapUsage');
  await devTools.detach();
  return usedSize;
}
