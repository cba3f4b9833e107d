import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { createWhiteLamp } from '#/devices/testing/deviceRecords';
import type { HttpRequest } from '#/platform/http';
import type { DeviceMessage } from '../messages/deviceMessage';
import { localRestServices as services } from './localRestServices';

const sent: HttpRequest[] = [];
let responseBody: string;
vi.mock('#/platform/http', () => ({
  sendHttp: async (request: HttpRequest) => {
    sent.push(request);
    return { status: 200, headers: {}, body: new TextEncoder().encode(responseBody) };
  },
}));

const NOW = 1000;
const ipAddress = '127.0.20.3';
const lamp = createWhiteLamp('lamp', { accessToken: 'token' });
const fountain = { ...lamp, localDeviceId: 'fountain', productId: '@tovra.drinu-dev' };

const TEN_SECONDS = 10_000;
const TWO_MINUTES = 120_000;
const FIVE_MINUTES = 300_000;

beforeEach(() => {
  vi.useFakeTimers({ now: NOW });
  sent.length = 0;
  responseBody = '{"type":"success"}';
});
afterEach(() => vi.useRealTimers());

const write = (device: typeof lamp, path: string, message: DeviceMessage | Uint8Array) =>
  services.sendCommandToDedicatedEndpoint({ device, ipAddress, message, options: { path } });
const read = (device: typeof lamp, path: string) =>
  services.readDataFromDedicatedEndpoint({ device, ipAddress, options: { path } });

describe('the command path', () => {
  /** Checks the only request that was sent. Some kinds of commands have a third header. */
  function expectCommand(
    command: DeviceMessage,
    { timeout, thirdHeader }: { timeout: number; thirdHeader?: 'X-Request-Id' | 'User-Agent' },
  ): void {
    expect(sent).toMatchObject([
      { method: 'PUT', url: `http://${ipAddress}:3333/api/v1/system/command`, timeout },
    ]);
    const [{ body, headers }] = sent as [HttpRequest];
    expect(JSON.parse(String(body))).toEqual({ command });
    expect(headers).toEqual({
      Authorization: 'token',
      'Content-Type': 'application/json',
      ...(thirdHeader && { [thirdHeader]: expect.any(String) }),
    });
  }

  it('returns the state', async () => {
    await services.getDeviceStateLocal('token', ipAddress);
    expectCommand({ type: 'request' }, { timeout: TEN_SECONDS });
  });

  it('returns legacy information', async () => {
    await services.getDeviceSystemInfoLegacy('token', ipAddress, 0);
    expectCommand({ type: 'info' }, { timeout: TEN_SECONDS });
  });

  it('answers pings, which have a timeout of their own', async () => {
    await services.getDevicePingLocal('token', ipAddress, 2000);
    expectCommand({ type: 'ping' }, { timeout: 2000, thirdHeader: 'X-Request-Id' });
  });

  it('takes commands, whose old timestamp is replaced', async () => {
    await services.sendCommandLocal('token', ipAddress, { type: 'geo', ts: 5 });
    expectCommand({ type: 'geo', ts: NOW }, { timeout: TEN_SECONDS, thirdHeader: 'X-Request-Id' });
  });

  it('takes firmware updates, which may last two minutes', async () => {
    await services.updateFW('token', ipAddress, 'http://phone/image');
    expectCommand(
      { type: 'fw_update', url: 'http://phone/image', ts: NOW },
      { timeout: TWO_MINUTES, thirdHeader: 'X-Request-Id' },
    );
  });

  it('takes new states, whose old timestamp is replaced', async () => {
    await write(lamp, 'default', { type: 'request', ts: 5 });
    expectCommand({ type: 'request', ts: NOW }, { timeout: TEN_SECONDS, thirdHeader: 'User-Agent' });
  });

  it('takes what is written to a path that the fountain does not have', async () => {
    await write(fountain, 'device/mcu_upgrade?target=unknown', { pump: 1 });
    expectCommand({ pump: 1, ts: NOW }, { timeout: TEN_SECONDS, thirdHeader: 'User-Agent' });
  });
});

describe('the fountain’s own paths', () => {
  const image = Uint8Array.of(1, 2, 3);
  const json = 'application/json';

  it.each([
    [
      'device/settings',
      {
        message: { type: 'request', mode: 1 },
        expected: { body: '{"mode":1}', contentType: json, timeout: TEN_SECONDS },
      },
    ],
    [
      'device/timer',
      {
        message: { type: 'request', mode: 1 },
        expected: { body: '{"type":"request","mode":1}', contentType: json, timeout: TEN_SECONDS },
      },
    ],
    [
      'device/mcu_upgrade',
      {
        message: { type: 'start' },
        expected: { body: '{"type":"start"}', contentType: json, timeout: FIVE_MINUTES },
      },
    ],
    [
      'device/mcu_upgrade?target=water_tray',
      {
        message: image,
        expected: { body: image, contentType: 'application/octet-stream', timeout: FIVE_MINUTES },
      },
    ],
  ])('get data in the format that they expect: %s', async (path, { message, expected }) => {
    expect(await write(fountain, path, message)).toEqual({ type: 'success' });

    const { contentType, ...request } = expected;
    expect(sent).toMatchObject([
      { method: 'POST', url: `http://${ipAddress}:3333/api/v1/${path}`, ...request },
    ]);
    expect(sent[0]?.headers?.['Content-Type']).toBe(contentType);
  });
});

describe('a path is read', () => {
  it.each([
    ['the segments of a lamp', lamp, 'segment_data', 'device/segments'],
    ['the timer of a fountain', fountain, 'device/timer', 'device/timer'],
  ])('if the product has it, such as %s', async (_, device, key, path) => {
    expect(await read(device, key)).toEqual({ type: 'success' });

    expect(sent).toMatchObject([{ method: 'GET', url: `http://${ipAddress}:3333/api/v1/${path}` }]);
  });

  it.each([
    ['the segments of a fountain', fountain, 'segment_data'],
    ['the timer of a lamp', lamp, 'device/timer'],
    ['the name of a built-in property', lamp, 'constructor'],
  ])('only if the product has it, not for %s', async (_, device, key) => {
    expect(await read(device, key)).toEqual([]);

    expect(sent).toEqual([]);
  });

  it('with an empty list as the result if the fountain’s state is empty', async () => {
    responseBody = '';
    expect(await read(fountain, 'device/state')).toEqual([]);

    expect(sent).toMatchObject([{ method: 'GET', url: `http://${ipAddress}:3333/api/v1/device/state` }]);
  });
});

describe('nothing is sent', () => {
  it('to a host name, which could give the token to another host', async () => {
    const hostName = 'example.org/?';

    await expect(services.getDevicePingLocal('token', hostName)).rejects.toThrow('IP address');
    expect(await services.getDeviceSystemInfo('token', hostName)).toMatchObject({ error: expect.any(Error) });
    expect(sent).toEqual([]);
  });

  it('without a token', async () => {
    const lampWithoutToken = { ...lamp, accessToken: '' };

    await expect(write(lampWithoutToken, 'default', {})).rejects.toThrow('Access token missing');
    await expect(read(lampWithoutToken, 'segment_data')).rejects.toThrow('Access token missing');
    expect(sent).toEqual([]);
  });
});
