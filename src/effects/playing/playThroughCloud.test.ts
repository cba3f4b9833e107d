/*
 * Checks how a group is started when one of its lamps is connected through the cloud: who gets the
 * cloud request, who gets a command from the phone, and what the app shows. Each test begins with
 * the same three lamps and passes some of them to `playOnGroup`, which returns the ids that
 * accepted. Messages are read from the lamps, cloud requests from the mock, and shown effects from
 * the device state store through `shownEffects`.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { useDeviceStateStore } from '#/communication/connections/deviceStateStore';
import { openTestHome, type TestDevice, type TestHome } from '#/control/testing/openTestHome';
import { addLamp, PLAY_WARM_WHITE, warmWhite } from '../testing/playingHome';
import { playOnGroup } from './testing/playOnGroup';

// The user plays the effect "warm white" on several lamps. The phone reaches one of them only through the cloud, so the
// cloud starts them together. Only a new lamp, which the cloud doesn't know yet, is started by the phone.

const sendToCloud = vi.fn(async () => ({}));

let home: TestHome;
let distantLamp: TestDevice;
let localLamp: TestDevice;
let newLamp: TestDevice;

beforeEach(() => {
  // Forgets the calls but keeps the successful answer, so that "exactly once" counts from zero in
  // each test.
  sendToCloud.mockClear();
  home = openTestHome();
  distantLamp = addLamp(home, 'distant lamp', { cloudDeviceId: 'cloud id of distant lamp' });
  home.connect(distantLamp, { type: 'cloud' });
  localLamp = addLamp(home, 'local lamp', { cloudDeviceId: 'cloud id of local lamp' });
  newLamp = addLamp(home, 'new lamp', { cloudDeviceId: undefined });
});
afterEach(() => home.close());

it('a single request to the cloud starts all lamps that it knows', async () => {
  const result = await playOnGroup(home, [distantLamp, localLamp], warmWhite, sendToCloud);

  expect(result).toEqual({ acceptedBy: ['distant lamp', 'local lamp'] });
  expect(sendToCloud).toHaveBeenCalledExactlyOnceWith([
    { id: 'cloud id of distant lamp', firstCommand: PLAY_WARM_WHITE },
    { id: 'cloud id of local lamp', firstCommand: PLAY_WARM_WHITE },
  ]);
  // Both lamps are started by the cloud request, so even the one with a local link gets nothing
  // directly.
  expect(distantLamp.received).toEqual([]);
  expect(localLamp.received).toEqual([]);
});

it('the phone starts a new lamp', async () => {
  const result = await playOnGroup(home, [distantLamp, newLamp], warmWhite, sendToCloud);

  expect(result).toEqual({ acceptedBy: ['distant lamp', 'new lamp'] });
  expect(newLamp.received).toEqual([PLAY_WARM_WHITE]);
  expect(sendToCloud).toHaveBeenCalledExactlyOnceWith([
    { id: 'cloud id of distant lamp', firstCommand: PLAY_WARM_WHITE },
  ]);
});

it('the app shows the effect at once, but only on the lamps that the cloud starts', async () => {
  // Without an answer, the new lamp can't count as accepted, while the two others don't depend on
  // it.
  newLamp.ignore();

  await playOnGroup(home, [distantLamp, localLamp, newLamp], warmWhite, sendToCloud);

  expect(shownEffects()).toEqual({
    'distant lamp': 'warm white',
    'local lamp': 'warm white',
    'new lamp': 'none', // it hasn't answered the phone
  });
});

/**
 * Reads the store, not the lamps. The scene '100' becomes 'warm white', a missing one 'none', and
 * another id is returned as it is, so that a failed comparison names the unexpected scene.
 */
function shownEffects() {
  const { deviceState } = useDeviceStateStore.getState();
  const getEffect = (lampId: string) => {
    const id = deviceState[lampId]?.active_scene;
    return id === '100' ? 'warm white' : (id ?? 'none');
  };
  return {
    'distant lamp': getEffect('distant lamp'),
    'local lamp': getEffect('local lamp'),
    'new lamp': getEffect('new lamp'),
  };
}
