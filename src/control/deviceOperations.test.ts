/*
 * Checks how sending values, requesting the state and reading settings depend on a lamp's
 * connection. Each test gets a new test home with a single lamp, may replace that lamp's
 * connection, then calls one operation and looks at what the lamp received or was asked for.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import type { Connection } from '#/communication/connections/connection';
import { fetchState, getValueByEndpoint, setValue } from './deviceOperations';
import { openTestHome, type TestDevice, type TestHome } from './testing/openTestHome';

let home: TestHome;
let lamp: TestDevice;
beforeEach(() => {
  home = openTestHome();
  lamp = home.addDevice('lamp');
});

const AT_HOME = { type: 'local', status: 'connected' } as const;
const THROUGH_CLOUD = { type: 'cloud', status: 'connected' } as const;
/**
 * The type stays local, so that only the status can hold a message back.
 */
const OUT_OF_REACH = { type: 'local', status: 'offline' } as const;

describe('a new value', () => {
  it.each([
    ['at home', { connection: AT_HOME, received: { type: 'request', status: 'off', level: 2 } }],
    // Messages through the cloud have no type.
    ['through the cloud', { connection: THROUGH_CLOUD, received: { status: 'off', level: 2 } }],
  ])('is sent %s with additional fields, which can’t replace it', async (_, { connection, received }) => {
    home.setConnection('lamp', connection);
    // The additional fields contain a status too. setValue spreads them first and the new value
    // last, so 'off' wins over 'on', while level 2 is kept.
    await setValue('lamp', 'status', 'off', {}, { status: 'on', level: 2 });
    expect(lamp.received).toEqual([received]);
  });

  it('isn’t sent to a lamp out of reach', async () => {
    home.setConnection('lamp', OUT_OF_REACH);
    expect(await setValue('lamp', 'status', 'off')).toBeUndefined();
    expect(lamp.received).toEqual([]);
  });

  it('isn’t sent if it has no name, because the product doesn’t have this property', async () => {
    await setValue('lamp', '', 'on');
    expect(lamp.received).toEqual([]);
  });
});

describe('a lamp is asked for its state', () => {
  it.each<[string, { connection: Partial<Connection>; includeCloud?: boolean; requests: number }]>([
    ['at home', { connection: AT_HOME, requests: 1 }],
    ['not through the cloud by default', { connection: THROUGH_CLOUD, requests: 0 }],
    ['through the cloud if included', { connection: THROUGH_CLOUD, includeCloud: true, requests: 1 }],
    ['not out of reach', { connection: OUT_OF_REACH, requests: 0 }],
  ])('%s', (_, { connection, includeCloud, requests }) => {
    home.setConnection('lamp', connection);
    // fetchState returns no promise, and calls request before it returns, so the calls can be
    // counted without waiting.
    fetchState('lamp', includeCloud);
    expect(lamp.request).toHaveBeenCalledTimes(requests);
  });
});

describe('the settings of a lamp', () => {
  const request = { path: 'settings', method: 'GET' } as const;
  // mockResolvedValue returns the mock, which is a function. Without void, Vitest would take it
  // for a cleanup function and call it after each test.
  beforeEach(() => void lamp.readDataFromSpecificEndpoint.mockResolvedValue('the settings'));

  it('are read from the lamp', async () => {
    expect(await getValueByEndpoint('lamp', request)).toBe('the settings');
    expect(lamp.readDataFromSpecificEndpoint).toHaveBeenCalledExactlyOnceWith(request);
  });

  it('are missing while the lamp is out of reach', async () => {
    home.setConnection('lamp', OUT_OF_REACH);
    // The mock would answer with a text, so undefined shows that the lamp wasn't asked.
    expect(await getValueByEndpoint('lamp', request)).toBeUndefined();
  });
});
