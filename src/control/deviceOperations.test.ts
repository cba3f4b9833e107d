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

  it('is sent together with additional fields, but takes precedence over them', async () => {
    const additional = { status: 'on', level: 2 };
    await setValue('lamp', 'status', 'off', undefined, additional);
    home.connect(lamp, { type: 'cloud' });
    await setValue('lamp', 'status', 'off', undefined, additional);
    expect(lamp.received).toEqual([
      { type: 'request', status: 'off', level: 2 },
      { status: 'off', level: 2 },
    ]);
  });

  it('is not sent if the product doesn’t have the property, which makes its key empty', async () => {
    await setValue('lamp', '', 'on');
    expect(lamp.received).toEqual([]);
  });
});

describe('a device at home', () => {
  it('is asked for its state', () => {
    fetchState('lamp');
    expect(lamp.request).toHaveBeenCalledOnce();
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
  expect(await getValueByEndpoint('lamp', { path: 'x', method: 'GET' })).toBeUndefined();

  expect(lamp.received).toEqual([]);
  expect(lamp.request).not.toHaveBeenCalled();
});
