import { execFile } from 'node:child_process';
import { createDecipheriv } from 'node:crypto';
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';
import makeMdns from 'multicast-dns';
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { Home } from './home.ts';
import { seedHome } from './seedHome.ts';
import { startHome } from './startHome.ts';
import { startBarePhone } from './testing/startBarePhone.ts';
import { testSubnet } from './testing/testSubnet.ts';

const subnet = testSubnet();
const cloudHost = `${subnet}.200`;
let folder: string;
let home: Home;
let phone: Awaited<ReturnType<typeof startBarePhone>>;
let lines: string[];

const start = () =>
  startHome({
    folder,
    deviceSubnet: subnet,
    cloudAddress: `${cloudHost}:0`,
    controlAddress: `${cloudHost}:0`,
    log: (line) => lines.push(line),
  });

beforeEach(async () => {
  folder = mkdtempSync(join(tmpdir(), 'home-'));
  lines = [];
  home = await start();
  phone = await startBarePhone(`${subnet}.201`);
});

afterEach(async () => {
  await phone.close();
  await home.close();
  rmSync(folder, { recursive: true });
});

async function put(
  name: string,
  command: object,
  { token = home.device(name).record.accessToken, signal }: { token?: string; signal?: AbortSignal } = {},
) {
  const answer = await fetch(`http://${home.device(name).address}:3333/api/v1/system/command`, {
    method: 'PUT',
    headers: { Authorization: token },
    body: JSON.stringify({ command }),
    signal,
  });
  return { status: answer.status, ...((await answer.json()) as object) };
}

test('a first-generation device connects to a phone that sends its id, and obeys', async () => {
  const lamp = home.device('Kitchen lamp');
  const connection = await phone.connect(lamp.record);
  expect(await connection.request({ type: 'request', ts: 1 })).toMatchObject({
    type: 'status',
    status: 'off',
  });
  const change = { brightness: { percentage: 45 }, status: 'on' };
  expect(await connection.request({ type: 'request', ...change, ts: 2 })).toEqual({
    type: 'status',
    ...change,
  });
  expect(lines.at(-1)).toBe('Kitchen lamp: on, 45 %, 2700 K');

  // As if the wall switch was pressed.
  lamp.change({ status: 'off' });
  expect(await connection.next()).toEqual({ type: 'statechange', status: 'off' });
  expect(await connection.request({ type: 'ping' })).toEqual({ type: 'pong' });

  await lamp.unplug();
  await connection.closed;
  const call = await phone.listenFor(lamp.record, lamp.address);
  await lamp.plugIn();
  expect(await (await call.connect()).request({ type: 'ping' })).toEqual({ type: 'pong' });
  expect(lamp.journal.list('ping')).toHaveLength(2);
});

test('newer devices only answer requests with their token', async () => {
  const color = { red: 255, green: 0, blue: 0 };
  expect(await put('Sofa lamp', { type: 'request', status: 'on', color, ts: 1 })).toEqual({
    status: 'on',
    type: 'status',
    color,
    mode: 'rgb',
  });
  await expect(
    put('Sofa lamp', { type: 'request', status: 'off' }, { token: 'guessed' }),
  ).resolves.toMatchObject({
    status: 401,
  });
  expect(await put('Sofa lamp', { type: 'request', brightness: 40 })).toMatchObject({
    type: 'error',
    error: 'Invalid value for brightness',
  });
  expect(home.device('Sofa lamp').state).toMatchObject({ status: 'on', color });
});

test('the home announces its newer devices, with the encrypted state of lamps', async () => {
  const mdns = makeMdns({ interface: '127.0.0.1', bind: '0.0.0.0' } as makeMdns.Options);
  const announced = (name: string) =>
    new Promise<Record<string, string>>((resolve) => {
      const { address } = home.device(name);
      mdns.on('response', ({ answers }) => {
        if (!answers.some((answer) => answer.type === 'A' && answer.data === address)) return;
        const txt = answers.find((answer) => answer.type === 'TXT');
        const texts = (txt!.data as Buffer[]).map(String);
        resolve(Object.fromEntries(texts.map((text) => text.split(/=(.*)/s).slice(0, 2))));
      });
    });
  const received = Promise.all(['Sofa lamp', 'Air purifier'].map(announced));
  mdns.query('_pmrrest._tcp.local', 'PTR');
  const [lamp, purifier] = await received;
  mdns.destroy();
  expect(purifier!.state).toBe('NA');
  const { deviceId, record } = home.device('Sofa lamp');
  expect(lamp!.localDeviceId).toBe(deviceId);
  const iv = 'b0e2c51fa8d04bc2e91f5a03dcb8e4f1';
  const decipher = createDecipheriv('aes-128-cbc', Buffer.from(record.aesKey, 'hex'), Buffer.from(iv, 'hex'));
  decipher.setAutoPadding(false);
  const state = decipher.update(lamp!.state!, 'base64', 'utf8') + decipher.final('utf8');
  expect(state.trim()).toBe('0;cct;255;255;255;2700;50');
});

test("a device runs a stored routine at its time on the home's clock", async () => {
  const commands = 'C 30 6 * * *;s 1;gbr 127 500;p 500;';
  await put('Dining lamp', { type: 'routine', action: 'put', id: '201', scene: '0', commands });
  home.clock.advance(86_400_000);
  expect(home.device('Dining lamp').state).toMatchObject({ status: 'on', brightness: { percentage: 50 } });
});

test('setting a colour stops a running effect, but setting the brightness does not', async () => {
  const name = 'Sofa lamp';
  const commands = '5ch 55704 0 0 0 0 65535 132;p 550;l 0;';
  await put(name, { type: 'routine', action: 'routine_run', id: '0', scene: '117', commands });
  expect(home.device(name).state).toMatchObject({ status: 'on', mode: 'cmd', active_scene: '117' });
  await home.close();
  home = await start();
  const brightness = { percentage: 30 };
  await put(name, { type: 'request', brightness });
  const { state } = home.device(name);
  expect(state).toMatchObject({ brightness, mode: 'cmd', active_scene: '117' });
  // The effect also stops if the colour is the same as before.
  const { color } = state;
  expect(await put(name, { type: 'request', brightness, color })).toMatchObject({
    color,
    mode: 'rgb',
    active_scene: '0',
  });
});

test('a pet fountain can be added and stores data at its own paths', async () => {
  const facts = { productId: '@tovra.drinu', hardwareRevision: '3', firmwareVersion: 'V1.0.0.1' };
  const { address, record } = await home.addDevice({ name: 'Fountain', ...facts });
  const callDevice = async (path: string, body?: object) => {
    const answer = await fetch(`http://${address}:3333/api/v1/device/${path}`, {
      method: body ? 'POST' : 'GET',
      headers: { Authorization: record.accessToken },
      body: body && JSON.stringify(body),
    });
    return answer.json();
  };
  await callDevice('settings', { light: 1 });
  await callDevice('settings', { pump: 2 });
  expect(await callDevice('settings')).toEqual({ light: 1, pump: 2 });
  expect(await callDevice('state')).toMatchObject({ status: 'on' });
});

test('the vacuum returns to its dock when its battery is low, and its requests need an action', async () => {
  const vacuum = home.device('Robot vacuum');
  const request = (command: object) => put(vacuum.name, { type: 'request', ...command });
  expect(await request({ cleaning: 'on' })).toMatchObject({ type: 'error' });
  expect(await request({ action: 'set', cleaning: 'on' })).toMatchObject({
    workingmode: 3,
    workingstatus: 4,
  });
  home.clock.advance(60 * 60_000);
  expect(vacuum.state.battery).toBeLessThan(40);
  home.clock.advance(60 * 60_000);
  expect(vacuum.state).toMatchObject({ cleaning: 'off', workingmode: 9, workingstatus: 11 });
  expect(await request({ action: 'reset', filter: true })).toMatchObject({ filter: 100 });
  vacuum.change({ errors: ['FAULT_BRUSH'] });
  expect(await request({ action: 'get' })).toMatchObject({ workingstatus: 14, errors: ['FAULT_BRUSH'] });
});

test('the purifier runs a scenario and cleans the air', async () => {
  const purifier = home.device('Air purifier');
  purifier.change({ status: 'off', aqi_num: 90 });
  expect(purifier.state.aqi).toBe(2);
  const commands = 'rm 7 10;p 600000;rm 3 50;p 3000000;';
  await put(purifier.name, { type: 'routine', action: 'routine_run', id: '0', scene: '203', commands });
  expect(purifier.state).toMatchObject({ status: 'on', mode: 'scenario', active_scene: '203', run_mode: 3 });
  home.clock.advance(11 * 60_000);
  expect(purifier.state).toMatchObject({ run_mode: 0, p_level: 2 });
  home.clock.advance(50 * 60_000);
  expect(purifier.state).toMatchObject({ mode: 'general', active_scene: '', aqi: 0, aqi_num: 8 });
});

test('the cloud can reach a device while it is connected', async () => {
  const lamp = home.device('Kitchen lamp');
  const received: unknown[] = [];
  home.cloud.devices.on('state', (device, state) => received.push([device.deviceId, state]));
  home.cloud.devices.on('connected', (device, connected) => received.push([device.deviceId, connected]));
  await home.cloud.devices.get(lamp.deviceId)!.command({ type: 'request', status: 'on' });
  await lamp.unplug();
  await expect(lamp.command({ type: 'ping' })).rejects.toThrow('not connected');
  expect(received).toEqual([
    [lamp.deviceId, { status: 'on' }],
    [lamp.deviceId, false],
  ]);
  const strip = await home.device('Shelf strip').rest({ path: 'system/info', method: 'GET' });
  expect(strip).toMatchObject({ status: 200, body: { device_id: home.device('Shelf strip').deviceId } });
});

test('states, routines, keys and a factory reset survive a restart', async () => {
  const commands = 'C 30 6 * * *;s 1;';
  await put('Dining lamp', { type: 'request', status: 'on' });
  await put('Dining lamp', { type: 'routine', action: 'put', id: '201', scene: '0', commands });
  await put('Sofa lamp', { type: 'factory_reset' });
  const before = home.household;
  await home.close();
  home = await start();
  expect(home.household).toEqual(before);
  expect(home.device('Dining lamp').state.status).toBe('on');
  expect(await put('Dining lamp', { type: 'routine', action: 'count' })).toMatchObject({ used: 1 });
  expect(home.device('Sofa lamp').connected).toBe(false);
});

test('in an inhabited home, a lamp turns on in the morning and the vacuum starts the purifier', async () => {
  await seedHome(home);
  const [lamp, vacuum, purifier] = ['Bedside lamp', 'Robot vacuum', 'Air purifier'].map(home.device);
  lamp!.change({ status: 'off' });
  home.clock.advance(7 * 86_400_000);
  expect(lamp!.state).toMatchObject({ status: 'on', brightness: { percentage: 50 } });
  vacuum!.change({ cleaning: 'on' });
  await expect.poll(() => purifier!.state).toMatchObject({ run_mode: 0, p_level: 3 });
});

test('demo devices that are missing in a stored home are added', async () => {
  await home.close();
  const file = join(folder, 'household.json');
  const { devices, ...rest } = JSON.parse(readFileSync(file, 'utf8'));
  const known = devices.filter(({ name }: { name: string }) => name !== 'Dining lamp');
  writeFileSync(file, JSON.stringify({ ...rest, devices: known }));
  home = await start();
  expect(home.household.devices.slice(0, -1)).toEqual(known);
  expect(await put('Dining lamp', { type: 'ping' })).toMatchObject({ type: 'pong' });
});

test('the home can be controlled with the token in its folder', async () => {
  const { url, token } = JSON.parse(readFileSync(join(folder, 'control.json'), 'utf8'));
  const control = (
    path: string,
    body?: object,
    headers: Record<string, string> = { 'X-Home-Token': token },
  ) => fetch(url + path, { method: body ? 'POST' : 'GET', body: body && JSON.stringify(body), headers });
  const isReachable = async (host: string) =>
    ((await (await control(`/reachable/${host}`, undefined, {})).json()) as { reachable: boolean }).reachable;
  const lamp = home.device('Dining lamp');

  expect((await control('/things/cloud/off', {}, {})).status).toBe(403);
  expect(home.cloud.connected).toBe(true);
  expect([await isReachable(lamp.address), await isReachable(cloudHost)]).toEqual([true, true]);
  await control('/things/Dining%20lamp/freeze', {});
  await control('/things/cloud/off', {});
  expect([await isReachable(lamp.address), await isReachable(cloudHost)]).toEqual([false, false]);
  await expect(put(lamp.name, { type: 'ping' }, { signal: AbortSignal.timeout(400) })).rejects.toThrow(
    /timeout/,
  );

  await control('/things/Dining%20lamp/thaw', {});
  const address = lamp.address.replace(/\d+$/, '199');
  await control('/things/Dining%20lamp/move', { address });
  expect(lamp.address).toBe(address);
  expect((await control('/things/cloud/move', { address })).status).toBe(400);
  await control('/things/Dining%20lamp/fault', { what: 'ping', body: { type: 'error' }, times: 1 });
  expect(await put(lamp.name, { type: 'ping' })).toMatchObject({ type: 'error' });
  expect(await put(lamp.name, { type: 'ping' })).toMatchObject({ type: 'pong' });
  const received = await (await control('/things/Dining%20lamp/received')).text();
  expect(received).toContain('"ping"');
  expect(received).not.toContain(lamp.record.accessToken);
});

test('the command line sets states, advances the clock and adds devices', async () => {
  const run = promisify(execFile);
  const command = (...args: string[]) =>
    run(process.execPath, ['--import', 'tsx', 'simulated-home/homeCommand.ts', ...args], {
      env: { ...process.env, HOME_FOLDER: folder },
    });
  await command('set', 'Sofa lamp', 'status=on', 'brightness.percentage=40');
  expect(home.device('Sofa lamp').state).toMatchObject({ status: 'on', brightness: { percentage: 40 } });
  await expect(command('set', 'Sofa lamp', 'brightness=null')).rejects.toThrow('No device can hold null');
  const password = '12345678901234567890';
  await command('network', 'Garden', `password=${password}`);
  expect(home.wifiNetworks.acceptsPassword('Garden', password)).toBe(true);
  const before = home.clock.now();
  await command('clock', '90m');
  expect(home.clock.now() - before).toBeGreaterThanOrEqual(90 * 60_000);
  await expect(command('off', 'Cellar lamp')).rejects.toThrow(/No device "Cellar lamp"/);

  await command('add', 'New lamp', '@tovra.lighting.rgb-cw-ww.e27', 'hardwareRevision=2');
  expect(home.device('New lamp')).toMatchObject({ connected: true, hardwareRevision: 2 });
  await expect(command('add', 'Oven', '@tovra.oven')).rejects.toThrow(/No product "@tovra.oven".*zr2/);
});
