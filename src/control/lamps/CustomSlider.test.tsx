import { useState } from 'react';
import { describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { Button } from '#/ui/Button';
import { CustomSlider } from './CustomSlider';
import { mouseOn } from './testing/gestures';
import { ControlledSlider, showSlider, slider } from './testing/sliders';

// This slider sets the white of lamps, from 2700 K at the left end to 6500 K at the right end.

/** The part of the slider on which the knob moves, in pixels from the slider's left end. The text is left of it. */
const BAR = { left: 75, width: 210 };

it('a tap sets the exact white of its position', async () => {
  const onRelease = vi.fn();
  await showSlider(<CustomSlider min={2700} max={6500} value={2700} onRelease={onRelease} />);
  await expect.element(slider).toHaveTextContent('2700K');

  const aThird = BAR.left + BAR.width / 3;
  const mouse = mouseOn(slider);
  mouse.press(aThird);
  mouse.release(aThird);

  expect(onRelease).toHaveBeenCalledExactlyOnceWith(expect.closeTo(2700 + (6500 - 2700) / 3, 3));
});

it('arrow keys change the white by a hundredth of the range, page keys by a tenth', async () => {
  const onRelease = vi.fn();
  // The parent of this slider applies each value, so that the next key starts there.
  await showSlider(<ControlledSlider slider={CustomSlider} first={2700} onRelease={onRelease} />);

  await userEvent.tab();
  await userEvent.keyboard('{ArrowRight}{PageUp}');

  const HUNDREDTH = 38;
  const TENTH = 380;
  expect(onRelease.mock.calls).toEqual([[2700 + HUNDREDTH], [2700 + HUNDREDTH + TENTH]]);
});

it('screen readers read out the white in kelvin', async () => {
  await showSlider(<CustomSlider value={3118} />);
  await expect.element(slider).toHaveAttribute('aria-valuetext', '3118 K');
});

describe('the knob', () => {
  it.each([
    ['left end for a white below the range', { kelvin: 2500, position: 0 }],
    ['right end for a white above the range', { kelvin: 7000, position: 1 }],
  ])('moves to the %s', async (_, { kelvin, position }) => {
    await showSlider(<SliderFromMiddleTo next={kelvin} />);
    await expect.poll(getKnobPosition).toBeCloseTo(0.5);

    await page.getByRole('button', { name: 'Next' }).click();

    await expect.element(slider).toHaveTextContent(`${kelvin}K`);
    await expect.poll(getKnobPosition).toBeCloseTo(position);
  });

  it('stays where it is when no lamp is connected any more', async () => {
    const NO_LAMP = 0;
    await showSlider(<SliderFromMiddleTo next={NO_LAMP} />);
    await expect.poll(getKnobPosition).toBeCloseTo(0.5);

    await page.getByRole('button', { name: 'Next' }).click();

    await expect.element(slider).toHaveTextContent('0K'); // the slider has received the new value
    const LONGER_THAN_A_MOVE = 300;
    await new Promise((resolve) => setTimeout(resolve, LONGER_THAN_A_MOVE));
    expect(getKnobPosition()).toBeCloseTo(0.5);
  });
});

/** A slider in the middle of its range, with a button that sets the next value. */
function SliderFromMiddleTo({ next }: { next: number }) {
  const [value, setValue] = useState(4600);
  return (
    <>
      <CustomSlider value={value} />
      <Button text="Next" onPress={() => setValue(next)} />
    </>
  );
}

/** Returns the knob's position on the bar, from 0 at the left end to 1 at the right end. */
function getKnobPosition(): number {
  const KNOB_WIDTH = 16;
  const boxes = [...slider.element().querySelectorAll('div')].map((part) => part.getBoundingClientRect());
  const knob = boxes.find(({ width }) => width === KNOB_WIDTH);
  if (!knob) throw new Error(`No part of the slider is as wide as the knob: ${KNOB_WIDTH} pixels`);
  const centre = knob.left + knob.width / 2 - slider.element().getBoundingClientRect().left;
  return (centre - BAR.left) / BAR.width;
}
