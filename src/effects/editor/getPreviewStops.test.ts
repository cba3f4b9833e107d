import { expect, it } from 'vitest';
import { blue, createStep, red } from '../testing/effectSteps';
import { getPreviewStops } from './getPreviewStops';

const RED = '#ff0000';
const BLUE = '#0000ff';

it('changes colours abruptly between steps without fades', () => {
  expect(getPreviewStops([red, blue])).toEqual([
    { at: 0, color: BLUE },
    { at: 0, color: RED },
    { at: 0.5, color: RED },
    { at: 0.5, color: RED },
    { at: 0.5, color: BLUE },
    { at: 1, color: BLUE },
  ]);
});

it('fades from the previous step, and from the last to the first', () => {
  const halfOfStep = red.duration / 2;
  const longerThanStep = 9 * blue.duration;

  const stops = getPreviewStops([
    { ...red, transition: halfOfStep },
    { ...blue, transition: longerThanStep },
  ]);

  expect(stops).toEqual([
    { at: 0, color: BLUE },
    { at: 0.25, color: RED },
    { at: 0.5, color: RED },
    { at: 0.5, color: RED },
    { at: 1, color: BLUE },
    { at: 1, color: BLUE },
  ]);
});

it('leaves out steps without a duration', () => {
  const noDuration = createStep('no duration', { duration: 0 });

  expect(getPreviewStops([red, noDuration, blue])).toEqual(getPreviewStops([red, blue]));
  expect(getPreviewStops([noDuration])).toEqual([]);
});
