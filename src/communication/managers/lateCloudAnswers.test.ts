import { beforeEach, describe, expect, it, vi } from 'vitest';
import { accountActions } from '#/core/account/accountSlice';
import { deviceActions } from '#/devices/devicesSlice';
import { useDeviceStateStore } from '../connections/deviceStateStore';
import type { PretendDevice } from './testing/PretendDevice';
import { PretendHome } from './testing/PretendHome';

/*
 * To check a lamp, the app first requests its state from the cloud, and then makes the cloud ping it. While the app waits
 * for one of these answers, something newer can happen to the lamp.
 */

let home: PretendHome;
let lamp: PretendDevice;

beforeEach(() => {
  home = new PretendHome();
  lamp = home.addDevice('lamp');
});

const checkLamp = () => home.managers.cloud.initCloudConnection(lamp.record);

describe('if the cloud’s answer about a lamp is late,', () => {
  /** Starts a check, and holds back the cloud's answer to one of its two requests. Returns how to let it arrive. */
  async function startSlowCheck(heldAnswer: '/state' | '/ping'): Promise<() => Promise<void>> {
    const release = home.cloud.holdNextAnswer(heldAnswer);
    const check = checkLamp();
    await vi.advanceTimersByTimeAsync(0);
    return async () => {
      release();
      await check;
    };
  }

  it('it does not replace a newer answer', async () => {
    home.cloud.emptyAnswer = { path: '/ping', status: 504 }; // the cloud can't reach the lamp
    const finishSlowCheck = await startSlowCheck('/ping');
    home.cloud.emptyAnswer = undefined;
    await checkLamp();
    expect(home.routeTo(lamp)).toBe('cloud connected');

    await finishSlowCheck();

    expect(home.routeTo(lamp)).toBe('cloud connected');
  });

  it.each([
    ['the user has logged out', accountActions.setAccountToken('')],
    ['another user has logged in', accountActions.setAccountToken('token of the other user')],
    ['the lamp was removed from the app', deviceActions.resetDeviceList()],
  ])('it is ignored if %s in the meantime', async (_, action) => {
    const finishSlowCheck = await startSlowCheck('/state');

    home.store.dispatch(action);
    await finishSlowCheck();

    expect(home.routeTo(lamp)).toBe('none');
  });

  it('a lamp that was plugged in in the meantime is connected', async () => {
    lamp.answersAtHome = false; // only the cloud reaches it
    home.unplug(lamp);
    await home.startAndConnect();
    const finishSlowCheck = await startSlowCheck('/state');

    home.plugIn(lamp);
    await finishSlowCheck();

    expect(home.routeTo(lamp)).toBe('cloud connected');
  });

  it('a lamp that was unplugged in the meantime is offline', async () => {
    lamp.answersAtHome = false; // only the cloud reaches it
    await home.startAndConnect();
    const finishSlowCheck = await startSlowCheck('/ping');

    home.unplug(lamp);
    await finishSlowCheck();

    expect(home.routeTo(lamp)).toBe('cloud offline');
  });

  it('a lamp that the user has switched on in the meantime is still shown as on', async () => {
    lamp.state = { status: 'off', brightness: 40 };
    const finishSlowCheck = await startSlowCheck('/state');

    useDeviceStateStore.getState().updateDeviceState({ localDeviceId: lamp.id, state: { status: 'on' } });
    await finishSlowCheck();

    expect(home.shownState(lamp)).toEqual({ connected: true, status: 'on', brightness: 40 });
  });

  it('a lamp that has connected at home in the meantime is shown as it is now', async () => {
    useDeviceStateStore.getState().updateDeviceState({ localDeviceId: lamp.id, state: { status: 'off' } });
    lamp.state = { status: 'on' };
    const finishSlowCheck = await startSlowCheck('/ping'); // The cloud has already reported that the lamp is on.

    lamp.state = { status: 'off' };
    await home.startAndConnect();
    await finishSlowCheck();

    expect(home.routeTo(lamp)).toBe('local connected');
    expect(home.shownState(lamp)).toMatchObject({ status: 'off' });
  });
});
