import { describe, expect, it } from 'vitest';
import { blue, createStep, red } from '../testing/effectSteps';
import { toCommands } from './effectSteps';
import { createEffectStore, type EffectState } from './effectStore';

/** The store of the effect editor contains the steps of an effect: its colours, one after another. */
describe('the steps in the editor', () => {
  it('can be changed one at a time', () => {
    const store = createEffectStore([red, blue]);
    store.getState().changeStep(blue.key, { duration: 9000 });
    expect(store.getState().colorEffects).toEqual([red, { ...blue, duration: 9000 }]);
  });

  it('can be removed one at a time', () => {
    const store = createEffectStore([red, blue]);
    store.getState().removeStep(red.key);
    expect(store.getState().colorEffects).toEqual([blue]);
  });

  it('end with the step that was added last, which is a copy with its own key', () => {
    const store = createEffectStore([red, blue]);
    store.getState().addStep(red);
    expect(store.getState().colorEffects).toEqual([red, blue, { ...red, key: expect.any(String) }]);
    expect(store.getState().colorEffects[2]!.key).not.toBe(red.key);
  });

  // Devices have no room for much longer scripts. The step that reaches the limit is still added.
  it('can be added until their script has 700 characters', () => {
    const store = createEffectStore([]);
    addUntilRefused(store);

    const steps = store.getState().colorEffects;
    const stepsBeforeLastAddition = steps.slice(0, -1);
    expect(toCommands(stepsBeforeLastAddition).length).toBeLessThan(700);
    expect(toCommands(steps).length).toBeGreaterThanOrEqual(700);
  });
});

describe('undo', () => {
  it.each<[string, (state: EffectState) => void]>([
    ['a new step', ({ addStep }) => addStep(red)],
    ['a change of a step', ({ changeStep }) => changeStep(red.key, { duration: 9000 })],
    ['the removal of a step', ({ removeStep }) => removeStep(red.key)],
    ['the removal of all steps', ({ setColorEffects }) => setColorEffects([])],
  ])('reverts %s', (_, change) => {
    const store = createEffectStore([red, blue]);
    change(store.getState());
    expect(store.getState().colorEffects).not.toEqual([red, blue]);

    store.getState().undo();

    expect(store.getState().colorEffects).toEqual([red, blue]);
  });

  it('reverts one change at a time, and nothing once all are reverted', () => {
    const store = createEffectStore([red]);
    const { changeStep, removeStep, undo } = store.getState();
    changeStep(red.key, { duration: 9000 });
    removeStep(red.key);

    undo();
    expect(store.getState().colorEffects).toEqual([{ ...red, duration: 9000 }]);
    undo();
    expect(store.getState().colorEffects).toEqual([red]);
    undo();
    expect(store.getState().colorEffects).toEqual([red]);
  });

  it('reverts the last step that was added, even if another one was refused after it', () => {
    const store = createEffectStore([]);
    addUntilRefused(store);
    const { length } = store.getState().colorEffects;

    store.getState().undo();

    expect(store.getState().colorEffects).toHaveLength(length - 1);
  });
});

/** Adds steps until the editor refuses one, because a device couldn't store the script. */
function addUntilRefused(store: ReturnType<typeof createEffectStore>) {
  for (let added = 0; added < 100; added++) {
    if (!store.getState().addStep(createStep('new step'))) return;
  }
  throw new Error('The editor has refused none of 100 steps');
}
