import { describe, expect, it } from 'vitest';
import { blueStep, darkStep, redStep } from '../testing/steps';
import { getPreviewStops } from './getPreviewStops';

/*
 * The preview is a bar that shows the colours of an effect over time, from 0 to 1. Each step has three stops: the
 * colour from which it fades, its own colour after the fade, and the same colour at its end.
 */

const RED = '#ff0000';
const BLUE = '#0000ff';

const abruptlyRedThenBlue = [
  // the red step
  { at: 0, color: BLUE },
  { at: 0, color: RED },
  { at: 0.5, color: RED },
  // the blue step
  { at: 0.5, color: RED },
  { at: 0.5, color: BLUE },
  { at: 1, color: BLUE },
];

describe('the preview of an effect', () => {
  it('changes its colour abruptly if the steps have no fades', () => {
    expect(getPreviewStops([redStep, blueStep])).toEqual(abruptlyRedThenBlue);
  });

  it('fades from step to step, and to the first one from the last', () => {
    const fadingForHalfOfItsTime = { ...redStep, duration: 1000, transition: 500 };
    const fadingForAllOfItsTime = { ...blueStep, duration: 1000, transition: 9000 };

    expect(getPreviewStops([fadingForHalfOfItsTime, fadingForAllOfItsTime])).toEqual([
      // the red step
      { at: 0, color: BLUE },
      { at: 0.25, color: RED },
      { at: 0.5, color: RED },
      // the blue step
      { at: 0.5, color: RED },
      { at: 1, color: BLUE },
      { at: 1, color: BLUE },
    ]);
  });

  it('leaves out steps without a duration', () => {
    const noTime = { ...darkStep, duration: 0 };
    expect(getPreviewStops([redStep, noTime, blueStep])).toEqual(abruptlyRedThenBlue);
    expect(getPreviewStops([noTime])).toEqual([]);
  });
});
