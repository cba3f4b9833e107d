/*
 * Runs the store without any user interface. Each test creates its own store, calls its actions
 * and reads the steps afterwards. Every accepted change puts the previous list on a history, from
 * which `undo` takes the latest one.
 */
import { describe, expect, it } from 'vitest';
import { blueStep, darkStep, redStep } from '../testing/steps';
import { toCommands } from './effectSteps';
import { createEffectStore, type EffectState } from './effectStore';

// The store of the effect editor contains the steps of an effect, which it calls `colorEffects`.
describe('the steps in the editor', () => {
  it('can be changed one at a time', () => {
    const store = createEffectStore([redStep, blueStep]);
    store.getState().changeStep(blueStep.key, { duration: 9000 });
    expect(store.getState().colorEffects).toEqual([redStep, { ...blueStep, duration: 9000 }]);
  });

  it('can be removed one at a time', () => {
    const store = createEffectStore([redStep, blueStep]);
    store.getState().removeStep(redStep.key);
    expect(store.getState().colorEffects).toEqual([blueStep]);
  });

  it('end with the step that was added last, which is a copy with its own key', () => {
    const store = createEffectStore([redStep, blueStep]);
    // The copy needs its own key because `changeStep` and `removeStep` affect every step whose key
    // matches.
    store.getState().addStep(redStep);
    expect(store.getState().colorEffects).toEqual([
      redStep,
      blueStep,
      { ...redStep, key: expect.any(String) },
    ]);
    expect(store.getState().colorEffects[2]!.key).not.toBe(redStep.key);
  });
});

// Devices have no room for much longer scripts.
it('once the script has 700 characters, further steps are refused and leave nothing to undo', () => {
  const stepLength = toCommands([darkStep]).length;
  // If a step took 30 characters, 23 steps would make 690, and one more 720.
  const steps = Array(Math.floor(699 / stepLength)).fill(darkStep); // as many as fit into 699 characters
  const store = createEffectStore(steps);
  const { addStep, undo } = store.getState();

  // `addStep` measures the script before it appends, so this step is accepted although the script
  // then exceeds 699 characters. The next call finds it too long.
  expect(addStep(darkStep)).toBe(true);
  expect(addStep(darkStep)).toBe(false);

  // A refused step returns before the history grows, so a single `undo` removes the accepted one.
  undo();
  expect(store.getState().colorEffects).toEqual(steps);
});

describe('undo', () => {
  it.each<[string, (state: EffectState) => void]>([
    ['a new step', ({ addStep }) => addStep(redStep)],
    ['a change of a step', ({ changeStep }) => changeStep(redStep.key, { duration: 9000 })],
    ['the removal of a step', ({ removeStep }) => removeStep(redStep.key)],
    ['the removal of all steps', ({ setColorEffects }) => setColorEffects([])],
  ])('reverts %s', (_, change) => {
    const store = createEffectStore([redStep, blueStep]);
    change(store.getState());
    // Without this check, an action that did nothing would pass the test too.
    expect(store.getState().colorEffects).not.toEqual([redStep, blueStep]);

    // The state is read anew after each action, because an object from an earlier `getState` keeps
    // its old list.
    store.getState().undo();

    expect(store.getState().colorEffects).toEqual([redStep, blueStep]);
  });

  it('reverts one change at a time, and nothing once all are reverted', () => {
    const store = createEffectStore([redStep]);
    // The actions can be taken out of the state, since they use the store's `set` and `get` and
    // not `this`.
    const { changeStep, undo } = store.getState();
    changeStep(redStep.key, { duration: 5000 });
    changeStep(redStep.key, { duration: 9000 });

    undo();
    expect(store.getState().colorEffects).toEqual([{ ...redStep, duration: 5000 }]);
    undo();
    expect(store.getState().colorEffects).toEqual([redStep]);
    // The history is empty now, so `undo` finds no earlier list and leaves the state as it is.
    undo();
    expect(store.getState().colorEffects).toEqual([redStep]);
  });
});
