/*
 * Checks that changing or removing an effect through `changeEffects` reaches the lamps whose
 * stored routine plays it. Each test first stores a wakeup routine, then saves or removes the one
 * effect, and then looks at what a test lamp has stored or which commands it has received. The
 * helpers let time pass before they return, so the tests can assert right after them.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { routineCommands } from '#/control/routines/routineCommands';
import { openTestHome, type TestDevice, type TestHome } from '#/control/testing/openTestHome';
import { createWakeupRoutine, lampTask, wakeupRoutineCommands } from '#/control/testing/schedules';
import type { Effect } from '#/devices/effects/effect';
import { effectActions } from '#/devices/effects/effectsSlice';
import { routineActions } from '#/devices/schedules/routinesSlice';
import type { ScheduleTask } from '#/devices/schedules/scheduleTask';
import { changeEffects } from './changeEffects';
import { effectsCloud } from './testing/effectsCloud';

// Lamps store routines, including the commands of an effect. So they need the routine again if the effect changes.

const fire: Effect = { id: 201, label: 'Fire', colors: ['#f00'], commands: 'p 500;' };

let home: TestHome;
let lamp: TestDevice;

beforeEach(() => {
  home = openTestHome();
  lamp = home.addDevice('lamp');
  effectsCloud.latency = 100;
  // The cloud and the store have to start with the same effect, because the tests change it in the
  // cloud while the routine refers to it by its id.
  effectsCloud.reset([fire]);
  home.store.dispatch(effectActions.setEffects([fire]));
});
afterEach(() => home.close());

it('the lamp stores the new commands if the effect changes', async () => {
  const routine = await storeWakeupRoutine(playFireOn('lamp'));
  // Proves that the old commands were stored first, so that the check for `p 700;` below can only
  // succeed through the change.
  expect(lamp.stored[routine.id]).toContain('p 500;');

  await saveFire({ commands: 'p 700;' });

  expect(lamp.stored[routine.id]).toContain('p 700;');
});

it('the lamp stores the routine without the effect if the effect is removed', async () => {
  const routine = await storeWakeupRoutine(playFireOn('lamp'));

  await removeFire();

  const commandsWithoutEffect = wakeupRoutineCommands();
  // Compares the whole text, so anything left over from the effect would fail, too.
  expect(lamp.stored[routine.id]).toBe(commandsWithoutEffect);
});

it.each([
  ['changes', () => saveFire({ commands: 'p 700;' })],
  ['is removed', removeFire],
])('only the lamp that plays the effect gets the routine again if the effect %s', async (_, changeEffect) => {
  const playingLamp = home.addDevice('playing lamp');
  await storeWakeupRoutine(playFireOn('playing lamp'), onlySwitchOn('lamp'));
  playingLamp.takeCommands(); // those that stored the routine
  lamp.takeCommands();

  await changeEffect();

  // Because the earlier commands were taken above, only those that `changeEffect` has caused count
  // here.
  expect(playingLamp.takeCommands()).not.toEqual([]);
  expect(lamp.takeCommands()).toEqual([]);
});

/** Stores a wakeup routine with these tasks on the phone and on its lamps. */
async function storeWakeupRoutine(...tasks: ScheduleTask[]) {
  const routine = createWakeupRoutine([], { tasks });
  home.store.dispatch(routineActions.updateRoutine(routine));
  routineCommands.addRoutineToAllDevices(routine, [fire]);
  await home.pass(1000);
  return routine;
}

function onlySwitchOn(lampId: string): ScheduleTask {
  return lampTask([lampId]);
}

function playFireOn(lampId: string): ScheduleTask {
  const task = lampTask([lampId]);
  // The `sceneId` is what ties the task to the effect. Tasks from `onlySwitchOn` don't get one
  // here, which makes their lamp the counterexample.
  return { ...task, lampTask: { ...task.lampTask!, sceneId: fire.id } };
}

function saveFire(changed: Partial<Effect>) {
  return changeAndWait({ ...fire, ...changed });
}

function removeFire() {
  return changeAndWait(fire.id);
}

/** Saves an effect, or removes the one with this id, and waits until the lamps are up to date. */
async function changeAndWait(change: Effect | number) {
  // Not awaited yet, so that time can pass while the change is still under way.
  const isChanged = changeEffects(effectsCloud.api, () => change);
  await home.pass(1000);
  expect(await isChanged).toBe(true);
}
