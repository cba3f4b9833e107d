import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { fetchState, getValueByEndpoint, sendReset, setValue } from './deviceOperations';
import { openTestHome, type TestDevice, type TestHome } from './testing/openTestHome';

let home: TestHome;
let lamp: TestDevice;
beforeEach(() => {
  home = openTestHome();
  lamp = home.addDevice('lamp');
});
afterEach(() => home.close());

const noOptions = undefined;
const SETTINGS = { path: 'settings', method: 'GET' } as const;

describe('a lamp at home', () => {
  it('gets a new value as a request', async () => {
    await setValue('lamp', 'status', 'off');
    expect(lamp.received).toEqual([{ type: 'request', status: 'off' }]);
  });

  it('gets additional fields, which can’t replace the value', async () => {
    await setValue('lamp', 'status', 'off', noOptions, { status: 'on', level: 2 });
    expect(lamp.received).toEqual([{ type: 'request', status: 'off', level: 2 }]);
  });

  it('gets nothing if the value has no name, because the product doesn’t have this property', async () => {
    await setValue('lamp', '', 'on');
    expect(lamp.received).toEqual([]);
  });

  it('is asked for its state', () => {
    fetchState('lamp');
    expect(lamp.request).toHaveBeenCalledOnce();
  });

  it('returns its settings', async () => {
    lamp.readDataFromSpecificEndpoint.mockResolvedValue('the settings');
    expect(await getValueByEndpoint('lamp', SETTINGS)).toBe('the settings');
    expect(lamp.readDataFromSpecificEndpoint).toHaveBeenCalledExactlyOnceWith(SETTINGS);
  });

  it('can be reset', () => {
    sendReset('lamp');
    expect(lamp.received).toEqual([{ type: 'factory_reset' }]);
  });
});

describe('a lamp that is connected through the cloud', () => {
  beforeEach(() => home.setConnection('lamp', { type: 'cloud' }));

  it('gets the same fields as a lamp at home, but without a message type', async () => {
    await setValue('lamp', 'status', 'off', noOptions, { status: 'on', level: 2 });
    expect(lamp.received).toEqual([{ status: 'off', level: 2 }]);
  });

  it('isn’t asked for its state by default', () => {
    fetchState('lamp');
    expect(lamp.request).not.toHaveBeenCalled();
  });

  it('is asked for its state if the caller includes the cloud', () => {
    const includeCloud = true;
    fetchState('lamp', includeCloud);
    expect(lamp.request).toHaveBeenCalledOnce();
  });

  it('can’t be reset', () => {
    sendReset('lamp');
    expect(lamp.received).toEqual([]);
  });
});

describe('a lamp out of reach', () => {
  beforeEach(() => home.setConnection('lamp', { status: 'offline' }));

  it('gets no new value', async () => {
    expect(await setValue('lamp', 'status', 'on')).toBeUndefined();
    expect(lamp.received).toEqual([]);
  });

  it('isn’t asked for its state', () => {
    fetchState('lamp');
    expect(lamp.request).not.toHaveBeenCalled();
  });

  it('returns no settings', async () => {
    expect(await getValueByEndpoint('lamp', SETTINGS)).toBeUndefined();
  });
});
