import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { Outcome } from '#/communication/clients/deviceClient';
import { useDeviceStateStore } from '#/communication/connections/deviceStateStore';
import { pendingCommandsOf } from '#/communication/connections/pendingCommandsOf';
import type { DeviceMessage } from '#/communication/messages/deviceMessage';
import { createWhiteLamp } from '#/devices/testing/deviceRecords';
import { setValue } from '../deviceOperations';
import { openTestHome, type TestDevice, type TestHome } from '../testing/openTestHome';
import { writeSeparateValues, writeToGroup } from './writeToGroup';

let home: TestHome;
/** The cloud accepts everything, unless a test makes it fail. */
const setDeviceGroupState = vi.fn<(changes: unknown) => Promise<Outcome>>();
const publishState = vi.fn();
beforeEach(() => {
  home = openTestHome();
  setDeviceGroupState.mockReset().mockResolvedValue({ data: [] });
  publishState.mockReset();
});
afterEach(() => home.close());

function switchOn(members: string[], additional?: DeviceMessage): void {
  const targets = members.map((localDeviceId) => createWhiteLamp(localDeviceId));
  const routes = { setValue, setDeviceGroupState, publishState };
  writeToGroup({ targets, messageKey: 'status', value: 'on', additional, routes });
}

describe('a group with a lamp that can only be reached through the cloud', () => {
  let farLamp: TestDevice;
  let nearLamp: TestDevice;
  beforeEach(() => {
    farLamp = home.addDevice('far', { cloudDeviceId: 'cloud-far' });
    home.connect(farLamp, { type: 'cloud' });
    nearLamp = home.addDevice('near', { cloudDeviceId: 'cloud-near' });
  });

  it.each(['connected', 'offline'] as const)(
    'is changed in one request to the cloud, so that all lamps change together, while that lamp is %s',
    async (status) => {
      home.connect(farLamp, { type: 'cloud', status });
      switchOn(['far', 'near'], { scene: '105' });
      await home.pass(0);

      const state = { scene: '105', status: 'on' };
      expect(setDeviceGroupState.mock.calls).toEqual([
        [
          [
            { id: 'cloud-far', state },
            { id: 'cloud-near', state },
          ],
        ],
      ]);
      for (const lamp of [farLamp, nearLamp]) {
        expect(lamp.received).toEqual([]);
        expect(lamp.request).not.toHaveBeenCalled();
      }
    },
  );

  it('sends the change directly to a lamp that isn’t registered in the cloud', async () => {
    const newLamp = home.addDevice('new');
    switchOn(['far', 'near', 'new'], { scene: '105' });
    await home.pass(0);
    expect(newLamp.received).toEqual([{ type: 'request', scene: '105', status: 'on' }]);
    // The new lamp's own link sends its state to other phones.
    expect(publishState.mock.calls.map(([localDeviceId]) => localDeviceId)).toEqual(['far', 'near']);
  });

  it('shows the new state at once, here and on other phones', () => {
    switchOn(['far', 'near'], { scene: '105', status: 'off' });

    const state = { scene: '105', status: 'on' };
    expect(publishState.mock.calls).toEqual([
      ['far', state],
      ['near', state],
    ]);
    expect(useDeviceStateStore.getState().deviceState.near).toEqual({ ...state, active_scene: '105' });
  });

  const refusal = { type: 'error', error: 'busy' };
  it.each<[string, Outcome]>([
    ['the cloud can’t be reached', { error: new Error('Network Error') }],
    [
      'the lamps refuse it over the cloud',
      {
        data: [
          { deviceId: 'cloud-far', ...refusal },
          { deviceId: 'cloud-near', ...refusal },
          { deviceId: 'cloud-changed', ...refusal },
        ],
      },
    ],
  ])('sends the change directly to lamps at home if %s', async (_, outcome) => {
    const changedLamp = home.addDevice('changed', { cloudDeviceId: 'cloud-changed' });
    setDeviceGroupState.mockResolvedValue(outcome);

    switchOn(['far', 'near', 'changed']);
    // In the meantime, somebody has switched this lamp off again.
    pendingCommandsOf('changed').dropReplacedBy({ status: 'off' });
    await home.pass(0);

    expect(nearLamp.received).toEqual([{ type: 'request', status: 'on' }]);
    expect(changedLamp.received).toEqual([]);
    // The app doesn't know whether the distant lamp has changed, so it asks.
    expect(farLamp.received).toEqual([]);
    expect(farLamp.request).toHaveBeenCalledOnce();
    expect(nearLamp.request).not.toHaveBeenCalled();
    expect(changedLamp.request).not.toHaveBeenCalled();
  });

  it('doesn’t keep lamps at home waiting if the cloud doesn’t answer', async () => {
    home.connect(farLamp, { type: 'cloud', status: 'offline' });
    setDeviceGroupState.mockImplementation(async () => {
      await new Promise((resolve) => setTimeout(resolve, 11_000));
      return { error: new Error('timeout of 11000 ms exceeded') };
    });

    switchOn(['far', 'near']);
    await home.pass(1000);
    expect(nearLamp.received).toEqual([{ type: 'request', status: 'on' }]);

    await home.pass(20_000);
    expect(nearLamp.received).toHaveLength(1);
  });
});

it('a group at home can get a different value for each member', () => {
  const first = home.addDevice('first', { cloudDeviceId: 'cloud-first' });
  const second = home.addDevice('second', { cloudDeviceId: 'cloud-second' });
  const unchanged = home.addDevice('unchanged', { cloudDeviceId: 'cloud-unchanged' });
  const targets = [createWhiteLamp('first'), createWhiteLamp('second'), createWhiteLamp('unchanged')];
  const entries = [
    { localDeviceId: 'second', value: 3, additional: { cleaning: 'on' } },
    { localDeviceId: 'first', value: 2 },
  ];
  const routes = { setValue, setDeviceGroupState, publishState };

  writeSeparateValues({ targets, messageKey: 'mode', entries, routes });

  expect(setDeviceGroupState).not.toHaveBeenCalled();
  expect(first.received).toEqual([{ type: 'request', mode: 2 }]);
  expect(second.received).toEqual([{ type: 'request', mode: 3, cleaning: 'on' }]);
  expect(unchanged.received).toEqual([]);
});
