import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, describe, expect, it, test } from 'vitest';
import { type CloudCaller, createCaller } from '../testing/createCaller.ts';
import { startTestHome, type TestHome } from '../testing/startTestHome.ts';

let home: TestHome;
let demo: CloudCaller;

/** Returns a device's id in the cloud, for the paths below. */
const cloudId = (name: string) => home.device(name).record.cloudDeviceId;
const fill = (path: string) => path.replace(/\{([^}]+)\}/g, (_, name) => cloudId(name));

beforeAll(async () => {
  home = await startTestHome();
  demo = await createCaller(home.cloud).logIn(home.cloud.demoAccount);
});
afterAll(() => home.close());

const on = { type: 'request', status: 'on' };
const listSlots = { type: 'routine', action: 'list' };

// biome-ignore format: one path per row
test.each([
  ['GET /settings', undefined, 200, { rooms: [{}, {}, {}], deviceGroups: [{}], configuration: { ssid: 'Home' } }],
  ['GET /device/{Kitchen lamp}/state', undefined, 200, { connected: true, status: 'off', fwversion: 'V1.1.1.105' }],
  ['POST /device/{Kitchen lamp}/state', { payload: { status: 'on' } }, 200, { connected: true, status: 'on' }],
  ['POST /device/{Kitchen lamp}/state', { payload: { status: 7 } }, 200, { connected: true, error: expect.any(String) }],
  ['POST /device/{Robot vacuum}/state', { payload: { cleaning: 'on', action: 'set' } }, 200, { workingmode: 3 }],
  ['POST /device/{Sofa lamp}/command', { type: 'routine', action: 'count' }, 200, { type: 'slot_count', used: 0, max: 12 }],
  ['POST /device/{Sofa lamp}/rest/command', { path: 'system/info', method: 'GET' }, 200, { hw_version: '3' }],
  ['POST /device/{Sofa lamp}/rest/command', { path: '../../nowhere', method: 'GET' }, 404, {}],
  ['GET /device/{Sofa lamp}/info', undefined, 200, { app_ver: 'V1.1.1.310', product_id: '@tovra.lighting.rgb-cw-ww.e27' }],
  ['GET /device/{Sofa lamp}/ping', undefined, 200, { type: 'pong' }],
  ['PUT /device/{Sofa lamp}', { name: 'Reading lamp' }, 200, { name: 'Reading lamp' }],
  ['GET /device/history/{Robot vacuum}', undefined, 200, {}],
  ['GET /device/unknown/state', undefined, 404, {}],
  ['GET /effects', undefined, 200, expect.arrayContaining([expect.objectContaining({ id: 100, cwww: true }), expect.objectContaining({ id: 205, air_purifier: true })])],
  ['GET /weather-service/forecast/hourly/52.52/13.41', undefined, 200, { data: { instant: { details: { air_temperature: expect.any(Number) } }, next_1_hours: { summary: { symbol_code: expect.any(String) } } } }],
  ['GET /weather-service/forecast/hourly/airquality/geo/52.52/13.41', undefined, 200, { region: [{ city: 'Berlin' }], PM2: { unit: 'µg/m³' } }],
  ['GET /weather-service/forecast/hourly/north/13.41', undefined, 400, {}],
  ['GET /config/product/@tovra.cleaning.zr2', undefined, 200, { deviceTypeId: 'vacuumrobot', widgets: [{}, {}] }],
  ['GET /config/product/@tovra.toaster', undefined, 404, {}],
  ['GET /legal/termsOfUse?locale=de', undefined, 200, { version: '2020-08-25', content: expect.stringContaining('# Nutzungsbedingungen') }],
  ['GET /legal/dataPrivacyPolicy?locale=en', undefined, 200, { content: expect.stringContaining('# Privacy policy') }],
  ['GET /translations/index.json', undefined, 200, { updatedAt: expect.any(String) }],
])('%s %j returns the status %i', async (path, body, status, answer) => {
  expect(await demo(fill(path), body)).toMatchObject({ status, body: answer });
});

test.each([
  'GET /settings',
  'POST /device/group/state',
  'GET /alexa/code',
  'POST /c/F10001-7K2M',
  'GET /auth/profile',
])('%s requires a login', async (path) => {
  expect((await createCaller(home.cloud)(path, [])).status).toBe(401);
});

describe('a request for several devices', () => {
  it('changes the other devices if one is missing', async () => {
    const ids = ['Dining lamp', 'Bedside lamp'].map((name) => ({
      id: cloudId(name),
      state: { status: 'on' },
    }));
    const { status } = await demo('POST /device/group/state', [{ id: 'gone', state: {} }, ...ids]);
    const states = ['Dining lamp', 'Bedside lamp'].map((name) => home.device(name).state.status);
    expect([status, ...states]).toEqual([200, 'on', 'on']);
  });

  it('returns the routines of devices that can be reached', async () => {
    await home.device('Dining lamp').unplug();
    const { body } = await demo(
      'POST /device/batch/command',
      ['Dining lamp', 'Sofa lamp'].map((name) => ({ id: cloudId(name), firstCommand: listSlots })),
    );
    await home.device('Dining lamp').plugIn();
    expect(body).toMatchObject({
      firstCommandResponse: [
        { deviceId: cloudId('Dining lamp'), msg: 'device is probably offline' },
        { deviceId: cloudId('Sofa lamp'), routines: expect.any(Array) },
      ],
    });
    expect((body as { firstCommandResponse: object[] }).firstCommandResponse[0]).not.toHaveProperty(
      'routines',
    );
  });

  it('runs the second command after the first', async () => {
    const commands = '5ch 0 0 0 0 65535 65535 500;p 1000;l 0;';
    const firstCommand = { type: 'routine', action: 'put', id: '0', scene: '100', commands };
    const secondCommand = { type: 'routine', action: 'start', id: '0' };
    await demo('POST /device/group/command', [{ id: cloudId('Sofa lamp'), firstCommand, secondCommand }]);
    expect(home.device('Sofa lamp').state).toMatchObject({ active_scene: '100' });
  });

  it('returns the addresses of devices that answer', async () => {
    const lamp = home.device('Sofa lamp');
    const { body } = await demo('POST /device/info/devices', {
      deviceIds: ['gone', lamp.record.cloudDeviceId],
    });
    expect(body).toMatchObject([{ device_id: lamp.deviceId, local: { ip_address: lamp.address } }]);
    expect(body).toHaveLength(1);
  });
});

test('a disconnected device is reported as disconnected, with its last state', async () => {
  const lamp = home.device('Shelf strip');
  const id = cloudId(lamp.name);
  await lamp.unplug();
  const answers = [
    await demo(`GET /device/${id}/state`),
    await demo(`POST /device/${id}/state`, { payload: { status: 'on' } }),
    await demo(`POST /device/${id}/command`, on),
    await demo(`GET /device/${id}/ping`),
    await demo(`POST /device/${id}/rest/command`, { path: 'system/info' }),
  ];
  await lamp.plugIn();
  const offline = { status: 200, body: { msg: 'device is probably offline', connected: false } };
  expect(answers).toMatchObject([
    { status: 200, body: { connected: false, status: 'off' } },
    offline,
    offline,
    { status: 504 },
    { status: 504 },
  ]);
});

test('a device keeps its id in an account, and only obeys its latest owner', async () => {
  const { record } = home.device('Vanteri shield');
  const facts = { name: 'Shield', deviceId: record.localDeviceId, productId: record.productId };
  const register = (caller: CloudCaller, accessToken: string) =>
    caller('POST /device', { ...facts, accessToken, capabilities: [] });
  expect(await register(demo, record.accessToken)).toMatchObject({ body: { id: record.cloudDeviceId } });

  const stranger = await createCaller(home.cloud).register('stranger@tovra.example');
  expect(await stranger(`POST /device/${record.cloudDeviceId}/command`, on)).toMatchObject({ status: 403 });
  const guess = (await register(stranger, 'guessed')).body as { id: string };
  expect(guess.id).not.toBe(record.cloudDeviceId);
  expect(await stranger(`POST /device/${guess.id}/command`, on)).toMatchObject({ status: 403 });
  await register(stranger, record.accessToken);
  expect(await stranger(`POST /device/${guess.id}/command`, on)).toMatchObject({ body: { status: 'on' } });
});

test('effects can be added, replaced and deleted', async () => {
  const caller = await createCaller(home.cloud).register('effects@tovra.example');
  const mine = { id: 299, label: 'Mine', colors: ['#ffffff'], commands: 'p 1;' };
  const count = async () => ((await caller('GET /effects')).body as object[]).length;
  const before = await count();
  await caller('POST /effects/addUpdateEffects', [mine]);
  await caller('POST /effects/addUpdateEffectsWithoutThirdParty', [{ ...mine, label: 'Ours' }]);
  expect(await count()).toBe(before + 1);
  expect((await caller('DELETE /effects', [100, 101])).body).toContainEqual({ ...mine, label: 'Ours' });
  expect(await count()).toBe(before - 1);
  await caller('POST /effects', []);
  expect(await count()).toBe(0);
});

test('an automation is stored and runs on demand, and duplicate triggers are refused', async () => {
  const { localDeviceId, cloudDeviceId, productId } = home.device('Kitchen lamp').record;
  const device = (state: object) => ({
    entityInfo: [{ localDeviceId, cloudDeviceId, productId }],
    service: { deviceType: 'light', state },
  });
  const evening = {
    id: 'evening',
    triggers: [{ device: device({ status: 'on' }) }],
    actions: [device({ status: 'on', brightness: { percentage: 12 }, fade: { in: 900 } })],
  };
  expect(await demo('POST /automation-service', { automations: [evening] })).toMatchObject({ status: 200 });
  await demo('POST /automation-service/webhook/evening');
  expect(home.device('Kitchen lamp').state).toMatchObject({
    status: 'on',
    brightness: { percentage: 12 },
    fade: { in: 0, out: 0 },
  });

  const twin = { ...evening, id: 'twin' };
  expect(await demo('POST /automation-service', { automations: [evening, twin] })).toMatchObject({
    status: 400,
    body: { message: 'Duplicate device state trigger found' },
  });
  expect((await demo('GET /settings')).body).toMatchObject({ automations: [{ id: 'evening' }] });
});

test('a device that is added to the household also appears in the demo account', async () => {
  const facts = { productId: '@tovra.drinu', hardwareRevision: '3', firmwareVersion: 'V1.0.0.1' };
  const { record } = await home.addDevice({ name: 'Fountain', ...facts });
  const { devices } = (await demo('GET /settings')).body as { devices: object[] };
  expect(devices.at(-1)).toEqual(record);
  expect(await demo(`GET /device/${record.cloudDeviceId}/ping`)).toMatchObject({ body: { type: 'pong' } });
});

test('a filter only counts once, and only for its first owner', async () => {
  const bind = (caller: CloudCaller) =>
    caller('POST /qr-code-devices', {
      key: 'F10001-7K2M',
      localDeviceId: home.device('Air purifier').deviceId,
    });
  expect((await demo('POST /c/nonsense')).body).toEqual({ success: false });
  expect((await demo('POST /c/F10001-7K2M')).body).toEqual({ success: true });
  const first = await bind(demo);
  expect(first).toMatchObject({ status: 200, body: { modelNo: 'F10001' } });
  home.clock.advance(86_400_000);
  expect(await bind(demo)).toEqual(first);
  expect((await demo('GET /qr-code-devices/filter-usage')).body).toMatchObject({ count: 2, target: 8 });

  const other = await createCaller(home.cloud).register('filters@tovra.example');
  expect((await other('POST /c/F10001-7K2M')).body).toEqual({ success: false });
  expect(await bind(other)).toMatchObject({ status: 409 });
});

test('the latest firmware has a download link', async () => {
  const { productId, manufacturerId, hardwareRevision, firmwareVersion } = home.device('Bedside lamp').record;
  const path = [productId, manufacturerId, hardwareRevision].map(encodeURIComponent).join('/');
  const newest = (await demo(`GET /firmware/${path}?deviceFirmwareVersion=v1.1.1.310`)).body as {
    firmwareVersion: string;
    firmwareImageId: string;
  };
  expect(newest.firmwareVersion).not.toBe(firmwareVersion);
  expect((await demo(`GET /firmware/listByProductId/${productId}/${hardwareRevision}`)).body).toContainEqual(
    newest,
  );
  const details = await demo(`GET /firmware/download/${newest.firmwareImageId}`);
  const { firmwareImageUrl, versionNumber } = details.body as Record<string, string>;
  expect(versionNumber).toBe(newest.firmwareVersion);
  expect(firmwareImageUrl).toContain(`${home.cloud.secureUrl}/`);
});

test('the vacuum has a cleaning history that can be cleared', async () => {
  const vacuum = home.device('Robot vacuum');
  vacuum.change({ cleaning: 'off' });
  vacuum.change({ cleaning: 'on' });
  home.clock.advance(20 * 60_000);
  vacuum.change({ cleaning: 'off' });
  const path = `/device/history/${cloudId(vacuum.name)}`;
  const [[newest]] = Object.values((await demo(`GET ${path}`)).body as Record<string, object[]>) as [
    object[],
  ];
  expect(newest).toMatchObject({ cleanedFor: 20, areaCleaned: 18 });
  await demo(`DELETE ${path}`);
  expect((await demo(`GET ${path}`)).body).toEqual({});
});

test('Alexa is only linked if the same account has requested the consent', async () => {
  const status = async () => (await demo('GET /alexa/status')).body;
  const { url } = (await demo('GET /alexa/account-linking-urls')).body as { url: string };
  const [, link] = /href="(pmr:[^"]+)">Allow/.exec(await (await fetch(url)).text())!;
  const query = new URL(link!.replaceAll('&amp;', '&')).search;
  const other = await createCaller(home.cloud).register('alexa@tovra.example');
  expect((await other(`GET /alexa/login-with-alexa${query}`)).status).toBe(400);
  expect((await demo(`GET /alexa/login-with-alexa${query}&environment=Tovra`)).body).toBe('success');
  expect(await status()).toEqual({ accountLink: { status: 'LINKED' } });
  expect((await demo('DELETE /alexa/disabling')).body).toEqual({ success: true });
  expect((await demo('DELETE /alexa/disabling')).body).toHaveProperty('error');
});

test('the control shows the requests to the cloud without their secrets', async () => {
  const { aesKey, accessToken } = home.device('Sofa lamp').record;
  await demo('POST /settings', (await demo('GET /settings')).body);
  const { url, token } = JSON.parse(readFileSync(join(home.folder, 'control.json'), 'utf8'));
  const answer = await fetch(`${url}/things/cloud/received`, { headers: { 'X-Home-Token': token } });
  const received = await answer.text();
  expect(received).toContain('Sofa lamp');
  for (const secret of [aesKey, accessToken, home.cloud.demoAccount.password, demo.account.accountToken]) {
    expect(received).not.toContain(secret);
  }
});

test('every link in the texts, the news and the build settings leads to a page', async () => {
  const served = ['de', 'en'].flatMap((language) => [
    `/assets/config.${language}.json`,
    `/translations/${language}/translations.json`,
  ]);
  const texts = served.map(async (file) => (await fetch(home.cloud.url + file)).text());
  const links = new Set<string>();
  for (const text of [readFileSync('app.env', 'utf8'), ...(await Promise.all(texts))]) {
    for (const [, path] of text.matchAll(/http:\/\/[\d.:]+(\/(?:website|shop)[^"\s<>*\\]*)/g))
      links.add(path!);
  }
  expect(links.size).toBeGreaterThan(25);
  for (const path of links) expect([path, (await fetch(home.cloud.url + path)).status]).toEqual([path, 200]);
});
