import { expect, it, vi } from 'vitest';
import { wakeup } from '#/control/testing/schedules';
import { home, type Phone, startBoth, untilSettled } from './testing/phonesOfOneCloud';

const sofaLamp = () => home.device('Sofa lamp');

function move({ store, routineActions, routineState }: Phone, hour: number) {
  const alarm = wakeup([sofaLamp().deviceId], { hour });
  store.dispatch(routineActions.updateRoutine(alarm));
  routineState.addRoutineToAllDevices(alarm, []);
}

const untilMoved = (hour: number) =>
  vi.waitFor(() => expect(sofaLamp().slots[0]?.commands).toMatch(`C 30 ${hour} `));

it('an alarm that is moved again reaches its lamp, though another phone has brought the first change, unheard by this one', async () => {
  const [one, other] = await startBoth();
  move(one, 7); // it does not reach the lamp
  await untilSettled([one, other]);
  const notice = one.loseChannel();
  other.connectDevices();
  await untilMoved(7);
  await untilSettled([other]);
  move(one, 8);
  await untilSettled([one]);
  notice();
  await untilMoved(8);
});

it('a lamp that was told an older alarm while the internet was away gets the one that holds, also from the next run of the app', async () => {
  home.cloud.data.value.accounts[0]!.settings.routines.push(wakeup([sofaLamp().deviceId]));
  const [other, one] = await startBoth();
  one.road.block();
  // Until it hears the cloud again, the phone that was started last goes by a time that is an hour back.
  (await import('#/core/homeTime')).recallHomeClock({ ahead: 3_600_000, heardAt: Date.now() });
  move(one, 7);
  other.connectDevices();
  move(other, 8);
  await untilMoved(8);
  await untilSettled([other]);
  one.connectDevices();
  await untilMoved(7);
  await one.putAway();
  (await one.openAgain()).connectDevices();
  await untilMoved(8);
});

it('a lamp that is only slow has an alarm from one phone, and the others store it no second time', async () => {
  const { deviceId, faults, atHome } = sofaLamp();
  const alarm = wakeup([deviceId]);
  // The cloud has it already: who uploads an alarm late tells of its lamps, too.
  home.cloud.data.value.accounts[0]!.settings.routines.push(alarm);
  const [one, other] = await startBoth();
  one.connectionTimes.slowRoutine = 60_000; // on a busy machine the lamp needs longer than usual
  one.connectDevices();
  await vi.waitFor(() => expect(one.connectionOf(deviceId)?.status).toBe('connected'));
  for (const part of [faults, atHome.faults]) part.add({ what: 'routine', delay: 500 });
  const waiting = ({ devices }: Phone) =>
    devices().find(({ localDeviceId }) => localDeviceId === deviceId)?.routinesRequireUpdate ?? [];
  const heard: number[] = [];
  other.store.subscribe(() => heard.push(...waiting(other)));
  one.routineState.addRoutineToAllDevices(alarm, []);
  await vi.waitFor(() => expect(waiting(one)).toEqual([201]));
  await vi.waitFor(() => expect(waiting(one)).toEqual([]));
  await untilSettled([one, other]);
  expect(heard).toEqual([]);
});
