import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { findFreeNumber } from '#/communication/cloud/sync/freeNumbers';
import { settingsSyncActions } from '#/communication/cloud/sync/settingsSyncSlice';
import { routineCommands } from '#/control/routines/routineCommands';
import { openTestHome, type TestDevice, type TestHome } from '#/control/testing/openTestHome';
import { lampTask, wakeup, wakeupCommands } from '#/control/testing/schedules';
import type { Effect } from '#/devices/effects/effect';
import { effectActions } from '#/devices/effects/effectsSlice';
import { routineActions } from '#/devices/schedules/routinesSlice';
import { changeEffects } from './changeEffects';
import { effectsCloud } from './testing/effectsCloud';

const fire: Effect = { id: 201, label: 'Fire', colors: ['#f00'], commands: 'p 500;' };

let home: TestHome;

beforeEach(() => {
  home = openTestHome();
  effectsCloud.latency = 100;
});
afterEach(() => home.close());

// With the same id, the second effect would replace the first one in the cloud.
it('two effects that are created at the same time get different ids', async () => {
  effectsCloud.reset([]);
  const create = (label: string) => saveEffect(() => ({ ...fire, id: findFreeNumber('effects'), label }));

  const created = [create('Fire'), create('Ice')];
  await home.pass(1000);

  expect(await Promise.all(created)).toEqual([true, true]);
  expect(effectsCloud.effects).toMatchObject([{ label: 'Fire' }, { label: 'Ice' }]);
});

it('removing an effect succeeds if another phone has just removed it', async () => {
  home.store.dispatch(effectActions.setEffects([fire]));
  effectsCloud.reset([]);
  noteRemovalByOtherPhone(fire);

  const isRemoved = removeFire();
  await home.pass(1000);

  expect(await isRemoved).toBe(true);
});

describe('a routine that plays an effect on one lamp, and only switches another lamp on', () => {
  let playingLamp: TestDevice;
  let otherLamp: TestDevice;
  const storedOnPlayingLamp = () => playingLamp.stored[routine.id];

  beforeEach(async () => {
    effectsCloud.reset([fire]);
    home.store.dispatch(effectActions.setEffects([fire]));
    playingLamp = home.addDevice('playing lamp');
    otherLamp = home.addDevice('other lamp');
    await storeRoutineOnLamps();
    expect(storedOnPlayingLamp()).toContain(fire.commands);
    otherLamp.takeCommands(); // those that stored the routine
  });

  it('plays the new version of the effect after a change', async () => {
    void saveEffect(() => ({ ...fire, commands: 'p 700;' }));
    await home.pass(1000);

    expect(storedOnPlayingLamp()).toContain('p 700;');
    expect(otherLamp.takeCommands()).toEqual([]);
  });

  it('only switches both lamps on after the effect was removed', async () => {
    void removeFire();
    await home.pass(1000);

    const commandsWithoutEffect = wakeupCommands();
    expect(storedOnPlayingLamp()).toBe(commandsWithoutEffect);
    expect(otherLamp.takeCommands()).toEqual([]);
  });

  const switchOn = lampTask(['playing lamp']);
  const playFire = { ...switchOn, lampTask: { ...switchOn.lampTask!, sceneId: fire.id } };
  const routine = wakeup([], { tasks: [playFire, lampTask(['other lamp'])] });

  async function storeRoutineOnLamps() {
    home.store.dispatch(routineActions.updateRoutine(routine));
    routineCommands.addRoutineToAllDevices(routine, [fire]);
    await home.pass(1000);
  }
});

/** Saves the effect that the callback returns. */
function saveEffect(createEffect: () => Effect) {
  return changeEffects(effectsCloud.api, createEffect);
}

/** Removes the effect, because the callback returns only its id. */
function removeFire() {
  return changeEffects(effectsCloud.api, () => fire.id);
}

/** Stores that another phone has just removed an effect, as the cloud reports it before the list of effects arrives. */
function noteRemovalByOtherPhone({ id }: Effect) {
  const UNKNOWN_CREATION_TIME = 0;
  const changeTimes = { [id]: { removed: { [UNKNOWN_CREATION_TIME]: Date.now() } } };
  home.store.dispatch(settingsSyncActions.noteReceived({ name: 'effects', times: changeTimes, unsaved: {} }));
}
