/*
 * Follows changes to a group from the write to what each lamp receives, with mocks for the cloud
 * and for publishing. The tests set up connections in a new `home`, choose the cloud's answer
 * before they write, and then let time pass with `home.untilAnswered` or `home.pass`, because
 * direct messages after a failed request and questions for a state come later than the write
 * itself. What the app shows and publishes is checked right after the write, without waiting.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { Outcome } from '#/communication/clients/deviceClient';
import { useDeviceStateStore } from '#/communication/connections/deviceStateStore';
import { pendingCommandsOf } from '#/communication/connections/pendingCommandsOf';
import type { DeviceMessage } from '#/communication/messages/deviceMessage';
import { createDeferred } from '#/core/testing/createDeferred';
import { setValue } from '../deviceOperations';
import { openTestHome, type TestDevice, type TestHome } from '../testing/openTestHome';
import { writeSeparateValues, writeToGroup } from './writeToGroup';

// If the phone reaches all lamps of a group directly, each of them gets its own message (`setValue`). Otherwise, one
// request to the cloud changes them all (`setDeviceGroupState`). A lamp is asked for its state with `request`.

let home: TestHome;
/** Changes many lamps with one request to the cloud. */
const setDeviceGroupState = vi.fn<(changes: unknown) => Promise<Outcome>>();
/** Reports a lamp's new state to other phones. */
const publishState = vi.fn();
const routes = { setValue, setDeviceGroupState, publishState }; // `setValue` is the app's own function
beforeEach(() => {
  home = openTestHome();
  // `mockReset` also removes the mock's answers, including unused ones from `mockReturnValueOnce`,
  // so the default answer has to be set again after it.
  setDeviceGroupState.mockReset().mockResolvedValue({ data: [] }); // the cloud accepts everything
  publishState.mockReset();
});

/** Switches a group of these lamps, as the app does. `additional` fields are sent together with the new status. */
function switchGroup(value: 'on' | 'off', lamps: string[], additional?: DeviceMessage): void {
  const targets = lamps.map((lamp) => home.record(lamp));
  writeToGroup({ targets, messageKey: 'status', value, additional, routes });
}

it('a group whose lamps are all at home is changed with a message to each of them', async () => {
  // Both lamps are registered in the cloud, so only their connections can be the reason that the
  // cloud isn't used.
  const left = home.addDevice('left', { cloudDeviceId: 'cloud-left' });
  const right = home.addDevice('right', { cloudDeviceId: 'cloud-right' });
  switchGroup('on', ['left', 'right']);
  await home.untilAnswered();

  expect(left.received).toEqual([{ type: 'request', status: 'on' }]);
  expect(right.received).toEqual([{ type: 'request', status: 'on' }]);
  expect(setDeviceGroupState).not.toHaveBeenCalled();
});

describe('a group with a lamp that can only be reached through the cloud', () => {
  let farLamp: TestDevice;
  let nearLamp: TestDevice;
  beforeEach(() => {
    farLamp = home.addDevice('far', { cloudDeviceId: 'cloud-far' });
    home.setConnection('far', { type: 'cloud' });
    // This lamp has a cloud id but no cloud connection, so the group's request can include it and
    // a direct message can still reach it.
    nearLamp = home.addDevice('near', { cloudDeviceId: 'cloud-near' });
  });

  // The path depends on the connection's type and not on its status, so both cases expect the same
  // calls.
  it.each(['connected', 'offline'] as const)(
    'changes all its lamps with one request to the cloud while the far lamp is %s',
    async (status) => {
      home.setConnection('far', { type: 'cloud', status });
      switchGroup('on', ['far', 'near']);
      await home.untilAnswered();

      // Each lamp's command is submitted separately, so a single call shows that they were
      // gathered into one request.
      expect(setDeviceGroupState).toHaveBeenCalledExactlyOnceWith([
        { id: 'cloud-far', state: { status: 'on' } },
        { id: 'cloud-near', state: { status: 'on' } },
      ]);
      expect(farLamp.received).toEqual([]);
      expect(nearLamp.received).toEqual([]);
      // The cloud accepted the change, so there is no doubt about the lamps' states that a
      // question would have to settle.
      expect(farLamp.request).not.toHaveBeenCalled();
      expect(nearLamp.request).not.toHaveBeenCalled();
    },
  );

  it('gets additional fields in the same request, which can’t replace the new status', async () => {
    // The additional fields are spread first and the value is set last, so `status: 'off'` is
    // overwritten by 'on' while the scene stays.
    switchGroup('on', ['far'], { scene: '105', status: 'off' });
    await home.untilAnswered();
    expect(setDeviceGroupState).toHaveBeenCalledExactlyOnceWith([
      { id: 'cloud-far', state: { scene: '105', status: 'on' } },
    ]);
  });

  it('is shown in its new state at once, here and on other phones', () => {
    // Not followed by an await on purpose: the store and the other phones are updated during the
    // write, before the cloud can answer.
    switchGroup('on', ['far', 'near'], { scene: '105' });

    const state = { scene: '105', status: 'on' };
    // Lamps report their scene as `active_scene`, so the app shows it under this name, too.
    expect(useDeviceStateStore.getState().deviceState.near).toEqual({ ...state, active_scene: '105' });
    // The published state has no `active_scene`, which is only added for the app's own store.
    expect(publishState.mock.calls).toEqual([
      ['far', state],
      ['near', state],
    ]);
  });

  describe('and a new lamp, which isn’t registered in the cloud,', () => {
    let newLamp: TestDevice;
    beforeEach(async () => {
      // Without a cloud id, this lamp is written with `setValue`, even though the far lamp makes
      // the rest of the group go through the cloud.
      newLamp = home.addDevice('new');
      switchGroup('on', ['far', 'near', 'new'], { scene: '105' });
      await home.untilAnswered();
    });

    it('changes the new lamp through its own link', () => {
      expect(newLamp.received).toEqual([{ type: 'request', scene: '105', status: 'on' }]);
    });

    it('doesn’t publish the state of the new lamp, because its link already does', () => {
      expect(publishState.mock.calls.map(([lamp]) => lamp)).toEqual(['far', 'near']);
    });
  });

  // Refusals name lamps by their cloud ids, like the changes in the request, and not by the local
  // ids 'far' and 'near'.
  const refusals = [
    { deviceId: 'cloud-far', type: 'error', error: 'busy' },
    { deviceId: 'cloud-near', type: 'error', error: 'busy' },
  ];

  it.each<[string, Outcome]>([
    ['the cloud can’t be reached', { error: new Error('Network Error') }],
    ['the lamps refuse the change from the cloud', { data: refusals }],
  ])('if %s, changes the near lamp directly, and asks the far lamp for its state', async (_, outcome) => {
    // Replaces the accepting answer from `beforeEach`, and has to be set before the write that
    // uses it.
    setDeviceGroupState.mockResolvedValue(outcome);
    switchGroup('on', ['far', 'near']);
    await home.untilAnswered();

    expect(nearLamp.received).toEqual([{ type: 'request', status: 'on' }]);
    expect(farLamp.received).toEqual([]);
    expect(farLamp.request).toHaveBeenCalledOnce(); // It may or may not have changed.
    // The near lamp got the change directly, so it needn't be asked.
    expect(nearLamp.request).not.toHaveBeenCalled();
  });

  it('doesn’t repeat a refused change for a lamp that another phone has switched off in the meantime', async () => {
    setDeviceGroupState.mockResolvedValue({ data: refusals });
    switchGroup('on', ['far', 'near']);
    // Runs while the command is still pending, between the write and the cloud's answer. Without
    // it, the refusal would lead to a direct "on" for the near lamp, as in the test above.
    pendingCommandsOf('near').dropReplacedBy({ status: 'off' }); // as the app does when it learns of that
    await home.untilAnswered();

    expect(nearLamp.received).toEqual([]);
    expect(nearLamp.request).not.toHaveBeenCalled();
  });

  it('changes the near lamp directly, and only once, if the cloud doesn’t answer within a second', async () => {
    const answer = createDeferred<Outcome>();
    // Keeps the request open until the test resolves it, so the first check runs while the cloud
    // is still silent.
    setDeviceGroupState.mockReturnValueOnce(answer.promise);
    switchGroup('on', ['far', 'near']);
    await home.pass(1000);
    expect(nearLamp.received).toEqual([{ type: 'request', status: 'on' }]);

    answer.resolve({ error: new Error('timeout') }); // must not make the app repeat the change
    // Leaves plenty of time for a second message to show up, so a length of 1 means that the late
    // error caused none.
    await home.pass(20_000);
    expect(nearLamp.received).toHaveLength(1);
  });

  it('switches the near lamp off again if the cloud may have switched it on with a delay', async () => {
    const answerToOn = createDeferred<Outcome>();
    // Holds back only the first answer. The later request for "off" gets the default one and is
    // accepted.
    setDeviceGroupState.mockReturnValueOnce(answerToOn.promise);
    switchGroup('on', ['far', 'near']);
    // After this second, the near lamp has got "on" directly, while the cloud's own "on" is still
    // open and could arrive later.
    await home.pass(1000);
    switchGroup('off', ['far', 'near']);
    await home.untilAnswered();
    expect(nearLamp.received).toEqual([{ type: 'request', status: 'on' }]); // "off" went through the cloud.

    answerToOn.resolve({ data: [] }); // Now, the near lamp may have got "on" again, after "off".
    await home.untilAnswered();

    // The second message has to be "off", the latest command, so that the lamp ends up as the user
    // last switched it.
    expect(nearLamp.received).toEqual([
      { type: 'request', status: 'on' },
      { type: 'request', status: 'off' },
    ]);
  });
});

it('each lamp of a group can get its own value, and lamps without one get nothing', () => {
  const first = home.addDevice('first', { cloudDeviceId: 'cloud-first' });
  const second = home.addDevice('second', { cloudDeviceId: 'cloud-second' });
  const unchanged = home.addDevice('unchanged', { cloudDeviceId: 'cloud-unchanged' });

  // The targets set the order, and each picks the entries with its id. 'unchanged' finds none and
  // so adds nothing to the write.
  writeSeparateValues({
    targets: [home.record('first'), home.record('second'), home.record('unchanged')],
    messageKey: 'temperature',
    // in another order than the targets
    entries: [
      { localDeviceId: 'second', value: 3000, additional: { status: 'on' } },
      { localDeviceId: 'first', value: 2700 },
    ],
    routes,
  });

  // Compared without waiting, because messages to lamps at home are sent during the write.
  expect(first.received).toEqual([{ type: 'request', temperature: 2700 }]);
  // The additional field arrives in the same message as the value, not in one of its own.
  expect(second.received).toEqual([{ type: 'request', temperature: 3000, status: 'on' }]);
  expect(unchanged.received).toEqual([]);
  expect(setDeviceGroupState).not.toHaveBeenCalled(); // all lamps are at home
});
