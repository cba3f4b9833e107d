/*
 * Starts a timer on a lamp while the phone is cut off from the cloud, deletes it from the lamp
 * through the cloud, and expects the phone to store it there again once it is reconnected or
 * reopened.
 */
import { setTimeout as sleep } from 'node:timers/promises';
import { expect, it } from 'vitest';
import { timer } from './testing/newRecords';
import {
  cloud,
  eventually,
  home,
  shortTimeouts,
  startAndLogIn,
  untilSettled,
} from './testing/phonesOfOneCloud';
import { account } from './testing/wholeHome';

it.each([
  ['', false],
  [' before a restart of the app', true],
])(
  'a timer started without the cloud%s is stored on its lamp again after another phone has removed it there',
  async (_, isClosed) => {
    const lamp = home.device('Sofa lamp');
    cloud.data.change(() => Object.assign(account().settings, { timers: [timer(1, 'Tea', lamp.deviceId)] }));
    const phone = await startAndLogIn(undefined, shortTimeouts);
    phone.connectDevices();
    const tea = { ...phone.store.getState().timers[1]!, duration: 3_600_000 };
    phone.proxy.block();
    await eventually(() => expect(phone.socket.connected).toBe(false));
    await eventually(() => phone.startTimer(tea));
    expect(lamp.slots).toMatchObject([{ id: 1 }]);
    // Plays the other phone: the command goes through the cloud's own connection to the lamp,
    // which the blocked proxy doesn't affect.
    const removeFromLamp = () =>
      cloud.devices.get(lamp.deviceId)!.command({ type: 'routine', action: 'delete', id: '1' });
    await sleep(2 * shortTimeouts.settling);
    await removeFromLamp();
    expect(lamp.slots).toEqual([]);
    let next = phone;
    if (isClosed) {
      await phone.shutDown();
      next = await phone.reopen();
      next.connectDevices();
    } else phone.proxy.open();
    await untilSettled([next]);
    await eventually(() => expect(lamp.slots).toMatchObject([{ id: 1 }]));
    // The timer lasts 3,600,000 ms, so this bound allows 100 seconds since its start, more than
    // the 60 seconds the test may take.
    expect(next.store.getState().timers[1]!.runningUntil).toBeGreaterThan(Date.now() + 3_500_000);
  },
  60_000,
);
