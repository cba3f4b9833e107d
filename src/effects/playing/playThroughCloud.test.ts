import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { useDeviceStateStore } from '#/communication/connections/deviceStateStore';
import { openTestHome, type TestDevice, type TestHome } from '#/control/testing/openTestHome';
import { FULL, lampStep, REPEAT } from '#/devices/testing/scripts';
import { addLamp, warmWhite } from '../testing/playingHome';
import { playOnGroup } from './testing/playOnGroup';

// If the phone reaches any lamp only through the cloud, the cloud starts an effect on all lamps that it knows. The phone
// starts the others itself.

const WARM_WHITE_ID = '100';

const sendToCloud = vi.fn(async () => ({}));

let home: TestHome;
let distantLamp: TestDevice;
let localLamp: TestDevice;
let newLamp: TestDevice;

beforeEach(() => {
  sendToCloud.mockClear();
  home = openTestHome();
  distantLamp = addLamp(home, 'distant lamp', { cloudDeviceId: 'cloud id of distant lamp' });
  home.connect(distantLamp, { type: 'cloud' });
  localLamp = addLamp(home, 'local lamp', { cloudDeviceId: 'cloud id of local lamp' });
  newLamp = addLamp(home, 'new lamp', { cloudDeviceId: undefined }); // unknown to the cloud
});
afterEach(() => home.close());

it('one request to the cloud starts all lamps that the cloud knows', async () => {
  const result = await playOnGroup(home, [distantLamp, localLamp], warmWhite, sendToCloud);

  expect(result).toEqual({ acceptedBy: ['distant lamp', 'local lamp'] });
  const playCommand = {
    type: 'routine',
    action: 'routine_run',
    id: '0',
    scene: WARM_WHITE_ID,
    commands: lampStep({ warmWhite: FULL, fade: 500, wait: 1000 }) + REPEAT,
  };
  expect(sendToCloud).toHaveBeenCalledExactlyOnceWith([
    { id: 'cloud id of distant lamp', firstCommand: playCommand },
    { id: 'cloud id of local lamp', firstCommand: playCommand },
  ]);
  expect(distantLamp.received).toEqual([]);
  expect(localLamp.received).toEqual([]);
});

it('the phone starts a new lamp that the cloud doesn’t know', async () => {
  const result = await playOnGroup(home, [distantLamp, newLamp], warmWhite, sendToCloud);

  expect(result).toEqual({ acceptedBy: ['distant lamp', 'new lamp'] });
  expect(sendToCloud).toHaveBeenCalledExactlyOnceWith([
    expect.objectContaining({ id: 'cloud id of distant lamp' }),
  ]);
  expect(newLamp.received).toHaveLength(1);
});

it('lamps that the cloud starts are shown with the effect before they report it', async () => {
  await playOnGroup(home, [distantLamp, localLamp], warmWhite, sendToCloud);

  expect(shownEffect('distant lamp')).toBe(WARM_WHITE_ID);
  expect(shownEffect('local lamp')).toBe(WARM_WHITE_ID);
});

it('a new lamp that doesn’t answer is not shown with the effect', async () => {
  newLamp.ignore();
  await playOnGroup(home, [distantLamp, newLamp], warmWhite, sendToCloud);
  expect(shownEffect('new lamp')).toBeUndefined();
});

function shownEffect(lampId: string) {
  return useDeviceStateStore.getState().deviceState[lampId]?.active_scene;
}
