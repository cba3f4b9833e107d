import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { useDeviceStateStore } from '#/communication/connections/deviceStateStore';
import { openTestHome, type TestDevice, type TestHome } from '#/control/testing/openTestHome';
import { addLamp, stateRequestsTo, warmWhite } from '../testing/playingHome';
import type { GroupPlayOperations } from './playEffectOnGroup';
import { playOnGroup } from './testing/playOnGroup';

// The user plays an effect on several lamps. The phone reaches one of them, the distant lamp, only through the cloud.

let home: TestHome;
/** Sends one request to the cloud, which passes commands on to several devices. */
const sendGroupCommand = vi.fn<GroupPlayOperations['sendGroupCommand']>();

let distantLamp: TestDevice;
let nearLamp: TestDevice;

beforeEach(() => {
  sendGroupCommand.mockReset().mockResolvedValue({});
  home = openTestHome();
  distantLamp = addLamp(home, 'distant lamp', { cloudDeviceId: 'cloud id of distant lamp' });
  home.connect(distantLamp, { type: 'cloud' });
  nearLamp = addLamp(home, 'near lamp', { cloudDeviceId: 'cloud id of near lamp' });
});
afterEach(() => home.close());

it('one request to the cloud starts all lamps, so that they start together', async () => {
  expect(await playWarmWhite([distantLamp, nearLamp])).toEqual({
    acceptedBy: ['distant lamp', 'near lamp'],
  });

  const playCommand = {
    type: 'routine',
    action: 'routine_run',
    id: '0',
    scene: String(warmWhite.id),
    commands: '5ch 0 0 0 0 65535 65535 500;p 1000;l 0;', // shows warm white again and again
  };
  expect(sendGroupCommand).toHaveBeenCalledExactlyOnceWith([
    { id: 'cloud id of distant lamp', firstCommand: playCommand },
    { id: 'cloud id of near lamp', firstCommand: playCommand },
  ]);
  expect(distantLamp.received).toEqual([]);
  expect(nearLamp.received).toEqual([]);
});

it('a lamp that the cloud doesn’t know yet is started by the phone', async () => {
  const newLamp = addLamp(home, 'new lamp', { cloudDeviceId: undefined });

  expect(await playWarmWhite([distantLamp, newLamp])).toEqual({
    acceptedBy: ['distant lamp', 'new lamp'],
  });

  expect(sendGroupCommand.mock.lastCall![0]).toMatchObject([{ id: 'cloud id of distant lamp' }]);
  expect(newLamp.received).toHaveLength(1);
});

it('lamps that the cloud starts are shown with the effect even before they report it', async () => {
  await playWarmWhite([distantLamp, nearLamp]);

  expect(effectShownOn(distantLamp)).toBe(String(warmWhite.id));
  expect(effectShownOn(nearLamp)).toBe(String(warmWhite.id));
});

it('a lamp that the phone starts isn’t shown with the effect before the lamp reports it', async () => {
  const newLamp = addLamp(home, 'new lamp', { cloudDeviceId: undefined });

  expect(await playWarmWhite([distantLamp, newLamp])).toEqual({
    acceptedBy: ['distant lamp', 'new lamp'],
  });

  expect(effectShownOn(newLamp)).toBeUndefined();
});

it('the phone starts the lamps that it reaches if the request to the cloud fails', async () => {
  sendGroupCommand.mockRejectedValue(new Error('Network Error'));

  expect(await playWarmWhite([distantLamp, nearLamp])).toEqual({
    acceptedBy: ['near lamp'],
  });
});

it('the state of a lamp that only the cloud reaches is fetched if the request to the cloud fails', async () => {
  sendGroupCommand.mockRejectedValue(new Error('Network Error'));

  await playWarmWhite([distantLamp, nearLamp]);

  expect(stateRequestsTo(distantLamp)).toHaveLength(1);
  expect(stateRequestsTo(nearLamp)).toEqual([]);
});

it('the state of a lamp that the cloud can’t reach is fetched', async () => {
  sendGroupCommand.mockResolvedValue({
    firstCommandResponse: [
      { deviceId: 'cloud id of distant lamp', msg: 'device is probably offline', connected: false },
      { deviceId: 'cloud id of near lamp', type: 'success' },
    ],
  });

  expect(await playWarmWhite([distantLamp, nearLamp])).toEqual({
    acceptedBy: ['near lamp'],
  });

  expect(stateRequestsTo(distantLamp)).toHaveLength(1);
  expect(stateRequestsTo(nearLamp)).toEqual([]);
});

function playWarmWhite(lamps: TestDevice[]) {
  return playOnGroup(home, lamps, warmWhite, sendGroupCommand);
}

function effectShownOn({ device }: TestDevice) {
  return useDeviceStateStore.getState().deviceState[device.localDeviceId]?.active_scene;
}
