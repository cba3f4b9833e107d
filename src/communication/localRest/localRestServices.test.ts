/*
 * Checks which HTTP requests the service functions hand to the platform and what they make of the
 * answers. Only `sendHttp` is replaced: it records requests in `sent` and answers with
 * `responseBody`, while the code that builds URLs, headers and bodies runs as usual. Both
 * variables are shared by the tests and set again before each one. The cases lead from commands at
 * the common path, through the paths of single products, to input for which nothing may be sent.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { createWhiteLamp } from '#/devices/testing/records';
import type { HttpRequest } from '#/platform/http';
import type { DeviceMessage } from '../messages/deviceMessage';
import { localRestServices as services } from './localRestServices';

/*
 * Newer devices take most messages at a single path for commands. Some products have further paths, for example the
 * fountain for its settings and its timer.
 */

const sent: HttpRequest[] = [];
/**
 * Read at the moment a request is answered, so a test can still change it before its call.
 */
let responseBody: string;
// Vitest moves this call above the imports. The factory can still refer to `sent` and
// `responseBody`, because they are touched only when `sendHttp` runs, after both have been
// declared.
vi.mock('#/platform/http', () => ({
  sendHttp: async (request: HttpRequest) => {
    sent.push(request);
    return { status: 200, headers: {}, body: new TextEncoder().encode(responseBody) };
  },
}));

/**
 * Messages below carry `NOW - 1`, so a timestamp that was wrongly kept (999) differs from a fresh
 * one (1000).
 */
const NOW = 1000;
const ipAddress = '127.0.20.3';
const urlOf = (path: string) => `http://${ipAddress}:3333/api/v1/${path}`;
const lamp = createWhiteLamp('lamp', { accessToken: 'token' });
/**
 * Has the lamp's token, so the different paths in the tests result from the product ID.
 */
const fountain = { ...lamp, localDeviceId: 'fountain', productId: '@tovra.drinu-dev' };

/**
 * The timeouts are written out instead of imported from `connectionTimeouts`, so a changed
 * constant makes tests fail.
 */
const TEN_SECONDS = 10_000;
const TWO_MINUTES = 120_000;
const FIVE_MINUTES = 300_000;

beforeEach(() => {
  // Fixes `Date.now()`, from which `stamped` takes `ts`. Otherwise, the bodies couldn't be
  // compared exactly.
  vi.useFakeTimers({ now: NOW });
  // The array is emptied in place, because the mock keeps pushing to this same object.
  sent.length = 0;
  responseBody = '{"type":"success"}';
});
afterEach(() => vi.useRealTimers());

const write = (device: typeof lamp, path: string, message: DeviceMessage | Uint8Array) =>
  services.sendCommandToDedicatedEndpoint({ device, ipAddress, message, options: { path } });
const read = (device: typeof lamp, path: string) =>
  services.readDataFromDedicatedEndpoint({ device, ipAddress, options: { path } });

describe('a command', () => {
  const basicHeaders = { Authorization: 'token', 'Content-Type': 'application/json' };
  // The request ID is a new random UUID for each call, so the test can only require some string.
  const headersWithId = { ...basicHeaders, 'X-Request-Id': expect.any(String) };
  const headersWithApp = { ...basicHeaders, 'User-Agent': 'Marvo' };

  // Each case holds a function instead of a promise. A promise would send its request while the
  // tests are being collected, before `beforeEach` has fixed the time and emptied `sent`.
  it.each<[string, () => Promise<unknown>, { command: object; headers: object; timeout: number }]>([
    [
      'requests the state',
      () => services.getDeviceStateLocal('token', ipAddress),
      { command: { type: 'request' }, headers: basicHeaders, timeout: TEN_SECONDS },
    ],
    [
      'requests the firmware version',
      () => services.getDeviceSystemInfoLegacy('token', ipAddress),
      { command: { type: 'info' }, headers: basicHeaders, timeout: TEN_SECONDS },
    ],
    [
      'pings the device, with a timeout that the caller chooses',
      () => services.getDevicePingLocal('token', ipAddress, 2000),
      { command: { type: 'ping' }, headers: headersWithId, timeout: 2000 },
    ],
    [
      'installs an update, which may take two minutes',
      () => services.updateFW('token', ipAddress, 'http://phone/image'),
      {
        command: { type: 'fw_update', url: 'http://phone/image', ts: NOW },
        headers: headersWithId,
        timeout: TWO_MINUTES,
      },
    ],
    [
      'sets the time zone, and gets the current time as its timestamp',
      () => services.sendCommandLocal('token', ipAddress, { type: 'geo', ts: NOW - 1 }),
      { command: { type: 'geo', ts: NOW }, headers: headersWithId, timeout: TEN_SECONDS },
    ],
    [
      'changes the state, and gets the current time as its timestamp',
      () => write(lamp, 'default', { type: 'request', ts: NOW - 1 }),
      { command: { type: 'request', ts: NOW }, headers: headersWithApp, timeout: TEN_SECONDS },
    ],
  ])('%s', async (_, send, { command, headers, timeout }) => {
    await send();

    // Arrays must have the same length in `toMatchObject`, so a second request would fail here
    // too.
    expect(sent).toMatchObject([{ method: 'PUT', url: urlOf('system/command'), timeout }]);
    // The comparison is exact, so a timestamp would be an error in the requests for the state, the
    // version and the ping, which are sent without one.
    expect(JSON.parse(String(sent[0]!.body))).toEqual({ command });
    expect(sent[0]!.headers).toEqual(headers);
  });

  it('has the default timeout if the caller gives 0', async () => {
    // 0 is falsy and is therefore replaced by the `||` in `requestDevice`. With `??`, it would be
    // passed on as a timeout of 0.
    await services.getDeviceSystemInfoLegacy('token', ipAddress, 0);

    expect(sent).toMatchObject([{ timeout: TEN_SECONDS }]);
  });
});

describe('the fountain takes', () => {
  const image = Uint8Array.of(1, 2, 3);
  const json = 'application/json';

  it.each([
    [
      'new settings, without the type of the message',
      'device/settings',
      {
        message: { type: 'request', mode: 1 },
        expected: { body: '{"mode":1}', contentType: json, timeout: TEN_SECONDS },
      },
    ],
    [
      'a new timer, with the type of the message',
      'device/timer',
      {
        message: { type: 'request', mode: 1 },
        expected: { body: '{"type":"request","mode":1}', contentType: json, timeout: TEN_SECONDS },
      },
    ],
    [
      'the start of an upgrade, which may take five minutes',
      'device/mcu_upgrade',
      {
        message: { type: 'start' },
        expected: { body: '{"type":"start"}', contentType: json, timeout: FIVE_MINUTES },
      },
    ],
    [
      'an image for its water tray, as binary data',
      'device/mcu_upgrade?target=water_tray',
      {
        message: image,
        expected: { body: image, contentType: 'application/octet-stream', timeout: FIVE_MINUTES },
      },
    ],
  ])('%s', async (_, path, { message, expected }) => {
    expect(await write(fountain, path, message)).toEqual({ type: 'success' });

    const { contentType, ...request } = expected;
    // For the image, the body must be the bytes themselves, not JSON made from them.
    expect(sent).toMatchObject([{ method: 'POST', url: urlOf(path), ...request }]);
    expect(sent[0]?.headers?.['Content-Type']).toBe(contentType);
  });

  it('messages for all other paths as commands', async () => {
    // The table is searched for the whole string including the query, so this path isn't found,
    // although the part before the question mark is a known one.
    await write(fountain, 'device/mcu_upgrade?target=unknown', { pump: 1 });

    // Comparing the text also fixes the order of the fields: `ts` follows the message's own.
    const body = `{"command":{"pump":1,"ts":${NOW}}}`;
    expect(sent).toMatchObject([{ method: 'PUT', url: urlOf('system/command'), body, timeout: TEN_SECONDS }]);
    expect(sent[0]!.headers).toEqual({ Authorization: 'token', 'Content-Type': json, 'User-Agent': 'Marvo' });
  });
});

describe('a part of a device’s state', () => {
  it.each([
    ['the segments of a lamp', { device: lamp, key: 'segment_data', path: 'device/segments' }],
    ['the timer of a fountain', { device: fountain, key: 'device/timer', path: 'device/timer' }],
  ])('is read at its own path: %s', async (_, { device, key, path }) => {
    expect(await read(device, key)).toEqual({ type: 'success' });

    expect(sent).toMatchObject([{ method: 'GET', url: urlOf(path) }]);
  });

  // The first two keys are each valid for the other product, which shows that the products don't
  // share their tables.
  it.each([
    ['the segments of a fountain', { device: fountain, key: 'segment_data' }],
    ['the timer of a lamp', { device: lamp, key: 'device/timer' }],
    ['something with the name of a built-in property', { device: lamp, key: 'constructor' }],
  ])(
    'is an empty list, without a request, if the product doesn’t have it: %s',
    async (_, { device, key }) => {
      expect(await read(device, key)).toEqual([]);

      expect(sent).toEqual([]);
    },
  );

  it('is an empty list if a fountain’s response is empty', async () => {
    responseBody = '';

    expect(await read(fountain, 'device/state')).toEqual([]);
    expect(sent).toMatchObject([{ method: 'GET', url: urlOf('device/state') }]);
  });
});

describe('nothing is sent', () => {
  it('to a host name, which could give the token to another host', async () => {
    // Inserted into the URL unchecked, the slash would end the host and the question mark would
    // turn the port and path into a query. The request would then reach that host, with the token
    // in its header.
    const hostName = 'example.org/?';

    await expect(services.getDevicePingLocal('token', hostName)).rejects.toThrow('IP address');
    // This function reports errors in its outcome, whereas the ping rejects. In both cases, the
    // address must be checked before anything is sent.
    expect(await services.getDeviceSystemInfo('token', hostName)).toMatchObject({ error: expect.any(Error) });
    expect(sent).toEqual([]);
  });

  it('to a device whose token is missing', async () => {
    const lampWithoutToken = { ...lamp, accessToken: '' };

    // The services are async functions, so the error thrown by `tokenOf` arrives as a rejection
    // and not as an exception at the call.
    await expect(write(lampWithoutToken, 'default', {})).rejects.toThrow('Access token missing');
    await expect(read(lampWithoutToken, 'segment_data')).rejects.toThrow('Access token missing');
    expect(sent).toEqual([]);
  });
});
