import { expect, it, vi } from 'vitest';
import { wakeup } from '#/control/testing/schedules';
import { home, type Phone, startTwoPhones, untilSettled } from './testing/phonesOfOneCloud';

const sofaLamp = () => home.device('Sofa lamp');

function move({ store, routineActions, routineState }: Phone, hour: number) {
  const alarm = wakeup([sofaLamp().deviceId], { hour });
  store.dispatch(routineActions.updateRoutine(alarm));
  routineState.addRoutineToAllDevices(alarm, []);
}

const untilMoved = (hour: number) =>
  vi.waitFor(() => expect(sofaLamp().slots[0]?.commands).toMatch(`C 30 ${hour} `));

it('an alarm that is changed again reaches its lamp, although another phone has delivered the first change unnoticed', async () => {
  const [one, other] = await startTwoPhones();
  move(one, 7); // not delivered yet: this phone has no connection to the lamp
  await untilSettled([one, other]);
  const noticeLoss = one.loseChannel();
  other.connectDevices();
  await untilMoved(7);
  await untilSettled([other]);
  move(one, 8);
  await untilSettled([one]);
  noticeLoss();
  await untilMoved(8);
});

it('a lamp that got an outdated alarm from an offline phone gets the right one, even after a restart of the app', async () => {
  home.cloud.data.value.accounts[0]!.settings.routines.push(wakeup([sofaLamp().deviceId]));
  const [other, one] = await startTwoPhones();
  one.proxy.block();
  // Sets back the cloud time of the phone that was started last by an hour, until the phone reaches the cloud again.
  (await import('#/core/cloudTime')).restoreHomeClock({ ahead: 3_600_000, heardAt: Date.now() });
  move(one, 7);
  other.connectDevices();
  move(other, 8);
  await untilMoved(8);
  await untilSettled([other]);
  one.connectDevices();
  await untilMoved(7);
  await one.shutDown();
  (await one.reopen()).connectDevices();
  await untilMoved(8);
});

it('a slow lamp gets an alarm from one phone, and the others do not store it again', async () => {
  const { deviceId, faults, atHome } = sofaLamp();
  const alarm = wakeup([deviceId]);
  // Adds the alarm to the cloud directly. If a phone uploaded it, the other phones would also learn which lamps still
  // lack it.
  home.cloud.data.value.accounts[0]!.settings.routines.push(alarm);
  const [one, other] = await startTwoPhones();
  one.connectionTimeouts.slowRoutine = 60_000; // on a busy machine, the lamp takes longer than usual
  one.connectDevices();
  await vi.waitFor(() => expect(one.connectionOf(deviceId)?.status).toBe('connected'));
  for (const part of [faults, atHome.faults]) part.add({ what: 'routine', delay: 500 });
  const waiting = ({ devices }: Phone) =>
    devices().find(({ localDeviceId }) => localDeviceId === deviceId)?.routinesRequireUpdate ?? [];
  const seen: number[] = [];
  other.store.subscribe(() => seen.push(...waiting(other)));
  one.routineState.addRoutineToAllDevices(alarm, []);
  await vi.waitFor(() => expect(waiting(one)).toEqual([201]));
  await vi.waitFor(() => expect(waiting(one)).toEqual([]));
  await untilSettled([one, other]);
  expect(seen).toEqual([]);
});
