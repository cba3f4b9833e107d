import { useState } from 'react';
import { beforeEach, describe, expect, it, vi } from 'vitest';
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

  // A third of the way from 2700 to 6500, without rounding.
  expect(onRelease).toHaveBeenCalledExactlyOnceWith(expect.closeTo(3966.667, 3));
});

// The range is 3800 K wide.
it('arrow keys change the white by a hundredth of the range, and page keys by a tenth', async () => {
  const onRelease = vi.fn();
  await showSlider(<ControlledSlider slider={CustomSlider} first={3000} onRelease={onRelease} />);

  await userEvent.tab();
  await userEvent.keyboard('{ArrowRight}{PageUp}');

  expect(onRelease.mock.calls).toEqual([[3038], [3418]]);
});

it('screen readers read out the white in kelvin', async () => {
  await showSlider(<CustomSlider value={3118} />);
  await expect.element(slider).toHaveAttribute('aria-valuetext', '3118 K');
});

describe('the knob', () => {
  beforeEach(async () => {
    const middleOfRange = 4600;
    await showSlider(<SliderWithButtons first={middleOfRange} />);
    await expect.poll(getKnobPosition).toBeCloseTo(0.5);
  });

  it('moves to the left end for a white below the range', async () => {
    await page.getByRole('button', { name: 'Set 2500 K' }).click();
    await expect.element(slider).toHaveTextContent(/^2500K$/);
    await expect.poll(getKnobPosition).toBeCloseTo(0);
  });

  it('moves to the right end for a white above the range', async () => {
    await page.getByRole('button', { name: 'Set 7000 K' }).click();
    await expect.element(slider).toHaveTextContent(/^7000K$/);
    await expect.poll(getKnobPosition).toBeCloseTo(1);
  });

  it('stays where it is when no lamp is connected any more', async () => {
    await page.getByRole('button', { name: 'Disconnect' }).click();
    await expect.element(slider).toHaveTextContent(/^0K$/);

    const LONGER_THAN_A_MOVE = 300;
    await new Promise((resolve) => setTimeout(resolve, LONGER_THAN_A_MOVE));
    expect(getKnobPosition()).toBeCloseTo(0.5);
  });
});

/** A slider with buttons that set another value. */
function SliderWithButtons({ first }: { first: number }) {
  const [value, setValue] = useState(first);
  return (
    <>
      <CustomSlider value={value} />
      <Button text="Set 2500 K" onPress={() => setValue(2500)} />
      <Button text="Set 7000 K" onPress={() => setValue(7000)} />
      <Button text="Disconnect" onPress={() => setValue(0)} />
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
