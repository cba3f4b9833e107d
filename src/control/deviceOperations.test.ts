import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { fetchState, getValueByEndpoint, sendReset, setValue } from './deviceOperations';
import { openTestHome, type TestDevice, type TestHome } from './testing/openTestHome';

let home: TestHome;
/** Is connected at home, unless a test changes that. Its state is requested with `request`, not with a message. */
let lamp: TestDevice;
beforeEach(() => {
  home = openTestHome();
  lamp = home.addDevice('lamp');
});
afterEach(() => home.close());

describe('a new value', () => {
  it('is sent as a request to a device at home', async () => {
    await setValue('lamp', 'status', 'off');
    expect(lamp.received).toEqual([{ type: 'request', status: 'off' }]);
  });

  it('is sent alone through the cloud', async () => {
    home.connect(lamp, { type: 'cloud' });
    await setValue('lamp', 'status', 'off');
    expect(lamp.received).toEqual([{ status: 'off' }]);
  });

  it.each([
    ['at home', { route: 'local', received: { type: 'request', status: 'off', level: 2 } }],
    ['through the cloud', { route: 'cloud', received: { status: 'off', level: 2 } }],
  ] as const)(
    'is sent %s together with additional fields, of which none can replace it',
    async (_, { route, received }) => {
      home.connect(lamp, { type: route });
      const options = undefined;
      const additional = { status: 'on', level: 2 };
      await setValue('lamp', 'status', 'off', options, additional);
      expect(lamp.received).toEqual([received]);
    },
  );

  it('is not sent if the product doesn’t have the property', async () => {
    const KEY_OF_MISSING_PROPERTY = ''; // controls get an empty key for a property that the product lacks
    await setValue('lamp', KEY_OF_MISSING_PROPERTY, 'on');
    expect(lamp.received).toEqual([]);
  });
});

describe('a device at home', () => {
  it('is asked for its state', () => {
    fetchState('lamp');
    expect(lamp.request).toHaveBeenCalledOnce();
  });

  it('returns the value at one of its paths', async () => {
    lamp.readDataFromSpecificEndpoint.mockResolvedValue('the lamp’s answer');
    expect(await getValueByEndpoint('lamp', { path: 'settings', method: 'GET' })).toBe('the lamp’s answer');
  });

  it('can be reset', () => {
    sendReset('lamp');
    expect(lamp.received).toEqual([{ type: 'factory_reset' }]);
  });
});

describe('a device that is connected through the cloud', () => {
  beforeEach(() => home.connect(lamp, { type: 'cloud' }));

  it('is only asked for its state on demand', () => {
    fetchState('lamp');
    expect(lamp.request).not.toHaveBeenCalled();

    const includeCloud = true;
    fetchState('lamp', includeCloud);
    expect(lamp.request).toHaveBeenCalledOnce();
  });

  it('can’t be reset', () => {
    sendReset('lamp');
    expect(lamp.received).toEqual([]);
  });
});

it('nothing is sent to a device that is out of reach', async () => {
  home.connect(lamp, { status: 'offline' });

  fetchState('lamp');
  expect(await setValue('lamp', 'status', 'on')).toBeUndefined();
  expect(await getValueByEndpoint('lamp', { path: 'settings', method: 'GET' })).toBeUndefined();

  expect(lamp.received).toEqual([]);
  expect(lamp.request).not.toHaveBeenCalled();
});
