import { expect, test } from 'vitest';
import { convertEffectCommand, type EffectStep } from '#/devices/effects/effectCommands';
import { scenes } from '#/devices/effects/effectsSlice';
import { createStep, getStepColor, toCommands, toShownChannels, toStoredChannels } from './effectSteps';
import { createEffectStore } from './effectStore';
import { getPreviewStops } from './getPreviewStops';

const step = (channels: Partial<EffectStep>): EffectStep => ({
  ...{ red: 0, green: 0, blue: 0, coldWhite: 0, warmWhite: 0 },
  ...{ brightness: 65_535, transition: 0, duration: 1000, key: JSON.stringify(channels) },
  ...channels,
});
const red = step({ red: 65_535 });
const blue = step({ blue: 65_535 });

test('writes every light scene exactly as it was read', () => {
  for (const scene of scenes.filter(({ air_purifier }) => !air_purifier))
    expect(toCommands(convertEffectCommand(scene))).toBe(scene.commands);
});

test('converts 16-bit channels to the values shown, and back', () => {
  const [night] = convertEffectCommand({ commands: '5ch 9830 3276 0 1310 0 65535 500;p 1000;' });
  expect(toShownChannels(night!)).toEqual({ red: 38, green: 13, blue: 0, coldWhite: 2, warmWhite: 0 });
  expect(getStepColor(night!)).toBe('#2f170a');
  expect(toStoredChannels({ green: 128, warmWhite: 50 })).toEqual({ green: 32_896, warmWhite: 32_768 });
  expect(
    [{ warmWhite: 65_535 }, { coldWhite: 65_535 }, { red: 65_535, warmWhite: 16_384 }].map((channels) =>
      getStepColor(step(channels)),
    ),
  ).toEqual(['#ffdc96', '#ffffff', '#ff6e4b']);
});

test.each([
  [{ rgb_cwww: true }, true, false],
  [{ rgb: true }, true, false],
  [{ cwww: true }, false, true],
])('a new step for %j uses its channels', (families, hasColor, hasWhite) => {
  const { red, blue, coldWhite, warmWhite } = createStep(families);
  expect([red > 0, blue > 0]).toEqual([hasColor, hasColor]);
  expect([coldWhite > 0, warmWhite > 0]).toEqual([hasWhite, hasWhite]);
});

test('undo reverts one change at a time, back to the start', () => {
  const store = createEffectStore([red, blue]);
  const { changeStep, removeStep, addStep, setColorEffects, undo } = store.getState();
  const steps = () => store.getState().colorEffects;
  addStep(red);
  expect(steps().map(({ key }) => key === red.key)).toEqual([true, false, false]);
  changeStep(blue.key, { green: 257 });
  expect(steps()[1]).toEqual({ ...blue, green: 257 });
  removeStep(red.key);
  setColorEffects([]);
  for (const length of [2, 3, 3, 2, 2]) {
    undo();
    expect(steps()).toHaveLength(length);
  }
  expect(steps()).toEqual([red, blue]);
});

test('steps can be added until the script has 700 characters', () => {
  const store = createEffectStore([]);
  const { addStep } = store.getState();
  let added = 0;
  while (addStep(red)) added++;
  expect(toCommands(store.getState().colorEffects.slice(1)).length).toBeLessThan(700);
  expect(toCommands(store.getState().colorEffects).length).toBeGreaterThanOrEqual(700);
  expect(store.getState().undoColorEffects).toHaveLength(added);
});

const colorsAt = (steps: EffectStep[]) =>
  getPreviewStops(steps).map(({ at, color }) => `${Math.round(at * 100)} ${color}`);

test.each([
  [
    'hard changes for steps without fades',
    [red, blue],
    ['0 #0000ff', '0 #ff0000', '50 #ff0000', '50 #ff0000', '50 #0000ff', '100 #0000ff'],
  ],
  [
    'fades from the previous step, and from the last to the first',
    [
      { ...red, transition: 500 },
      { ...blue, transition: 9000 },
    ],
    ['0 #0000ff', '25 #ff0000', '50 #ff0000', '50 #ff0000', '100 #0000ff', '100 #0000ff'],
  ],
  [
    'no steps without a duration',
    [red, step({ duration: 0 }), { ...blue, transition: 500 }],
    ['0 #0000ff', '0 #ff0000', '50 #ff0000', '50 #ff0000', '75 #0000ff', '100 #0000ff'],
  ],
  ['nothing if no step has a duration', [step({ duration: 0 })], []],
])('the preview shows %s', (_name, steps, colors) => {
  expect(colorsAt(steps)).toEqual(colors);
});
