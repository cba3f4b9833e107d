import { createStore } from 'zustand/vanilla';
import { type EffectStep, SCENE_COMMAND_LENGTH_LIMIT } from '#/devices/effects/effectCommands';
import { toCommands } from './effectSteps';

export interface EffectState {
  colorEffects: readonly EffectStep[];
  /** The earlier versions of the list of steps, the latest one last. */
  undoColorEffects: readonly (readonly EffectStep[])[];
  /** Replaces all steps. `undo` can revert this, like any other change. */
  setColorEffects(steps: readonly EffectStep[]): void;
  changeStep(key: string, change: Partial<EffectStep>): void;
  removeStep(key: string): void;
  /** Appends a copy of a step. Returns false if the effect would be too long for a device. */
  addStep(step: EffectStep): boolean;
  undo(): void;
}

/** Creates a store for the steps of the effect that is being edited. */
export const createEffectStore = (steps: readonly EffectStep[]) =>
  createStore<EffectState>()((set, get) => {
    const change = (next: (steps: readonly EffectStep[]) => readonly EffectStep[]) =>
      set(({ colorEffects, undoColorEffects }) => ({
        colorEffects: next(colorEffects),
        undoColorEffects: [...undoColorEffects, colorEffects],
      }));
    return {
      colorEffects: steps,
      undoColorEffects: [],
      setColorEffects: (next) => change(() => next),
      changeStep: (key, fields) =>
        change((list) => list.map((step) => (step.key === key ? { ...step, ...fields } : step))),
      removeStep: (key) => change((list) => list.filter((step) => step.key !== key)),
      addStep(step) {
        if (toCommands(get().colorEffects).length >= SCENE_COMMAND_LENGTH_LIMIT) return false;
        change((list) => [...list, { ...step, key: crypto.randomUUID() }]);
        return true;
      },
      undo: () =>
        set(({ undoColorEffects }) => {
          const colorEffects = undoColorEffects.at(-1);
          return colorEffects ? { colorEffects, undoColorEffects: undoColorEffects.slice(0, -1) } : {};
        }),
    };
  });

export type EffectStore = ReturnType<typeof createEffectStore>;
