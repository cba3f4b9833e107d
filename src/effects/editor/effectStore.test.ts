import { describe, expect, it } from 'vitest';
import { blue, red } from '../testing/effectSteps';
import { toCommands } from './effectSteps';
import { createEffectStore, type EffectState } from './effectStore';

it('changes only the step with the key', () => {
  const store = createEffectStore([red, blue]);

  store.getState().changeStep(blue.key, { green: 257 });

  expect(store.getState().colorEffects).toEqual([red, { ...blue, green: 257 }]);
});

it('removes only the step with the key', () => {
  const store = createEffectStore([red, blue]);

  store.getState().removeStep(red.key);

  expect(store.getState().colorEffects).toEqual([blue]);
});

describe('adding a step', () => {
  it('appends a copy with its own key', () => {
    const store = createEffectStore([red]);

    store.getState().addStep(red);

    const [, copy] = store.getState().colorEffects;
    expect(copy).toEqual({ ...red, key: expect.any(String) });
    expect(copy?.key).not.toBe(red.key);
  });

  it('is possible until the script has 700 characters', () => {
    const store = createEffectStore([]);

    while (store.getState().addStep(red));

    const steps = store.getState().colorEffects;
    const stepsBeforeLast = steps.slice(1);
    expect(toCommands(stepsBeforeLast).length).toBeLessThan(700);
    expect(toCommands(steps).length).toBeGreaterThanOrEqual(700);
  });
});

describe('undo', () => {
  it.each<[string, (state: EffectState) => void]>([
    ['a new step', ({ addStep }) => addStep(red)],
    ['a change of a step', ({ changeStep }) => changeStep(red.key, { green: 257 })],
    ['the removal of a step', ({ removeStep }) => removeStep(red.key)],
    ['the removal of all steps', ({ setColorEffects }) => setColorEffects([])],
  ])('reverts %s', (_, change) => {
    const store = createEffectStore([red, blue]);
    change(store.getState());
    expect(store.getState().colorEffects).not.toEqual([red, blue]);

    store.getState().undo();

    expect(store.getState().colorEffects).toEqual([red, blue]);
  });

  it('reverts one change at a time, back to the start', () => {
    const store = createEffectStore([red]);
    const { changeStep, removeStep, undo } = store.getState();
    changeStep(red.key, { green: 257 });
    removeStep(red.key);

    undo();
    expect(store.getState().colorEffects).toEqual([{ ...red, green: 257 }]);
    undo();
    expect(store.getState().colorEffects).toEqual([red]);
    undo();
    expect(store.getState().colorEffects).toEqual([red]);
  });

  it('ignores a step that was refused because the script is too long', () => {
    const store = createEffectStore([]);
    while (store.getState().addStep(red));
    const { length } = store.getState().colorEffects;

    store.getState().undo();

    expect(store.getState().colorEffects).toHaveLength(length - 1);
  });
});
