import { expect, it, vi } from 'vitest';
import { wakeup } from '#/control/testing/schedules';
import { home, startBoth, untilSettled } from './testing/phonesOfOneCloud';

it('an alarm that is moved again reaches its lamp, though another phone has brought the first change, unheard by this one', async () => {
  const lamp = home.device('Sofa lamp');
  const [one, other] = await startBoth();
  const move = (hour: number) => {
    const alarm = wakeup([lamp.deviceId], { hour });
    one.store.dispatch(one.routineActions.updateRoutine(alarm));
    one.routineState.addRoutineToAllDevices(alarm, []);
  };
  const untilMoved = (hour: number) =>
    vi.waitFor(() => expect(lamp.slots[0]?.commands).toMatch(`C 30 ${hour} `));

  move(7); // by a phone that does not reach the lamp
  await untilSettled([one, other]);
  const notice = one.loseChannel();
  other.connectDevices();
  await untilMoved(7);
  await untilSettled([other]);
  move(8);
  await untilSettled([one]);
  notice();
  await untilMoved(8);
});
