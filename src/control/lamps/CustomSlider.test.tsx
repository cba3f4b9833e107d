import { useState } from 'react';
import { expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { Button } from '#/ui/Button';
import { CustomSlider } from './CustomSlider';
import { mouseOn } from './testing/gestures';
import { ControlledSlider, showSlider, slider } from './testing/sliders';

/** The part of the slider on which the knob moves, in pixels from the slider's left end. */
const BAR = { left: 75, width: 210 };

it('a tap sets the exact white of its position', async () => {
  const onRelease = vi.fn();
  await showSlider(<CustomSlider min={2700} max={6500} value={2700} onRelease={onRelease} />);
  await expect.element(slider).toHaveTextContent('2700K');

  const mouse = mouseOn(slider);
  mouse.press(BAR.left + 125);
  mouse.release(BAR.left + 125);

  const share = 125 / BAR.width;
  expect(onRelease).toHaveBeenCalledExactlyOnceWith(expect.closeTo(2700 + 3800 * share, 3));
});

it('a key changes the white by a hundredth of its range, and screen readers hear it in kelvin', async () => {
  const onRelease = vi.fn();
  await showSlider(<ControlledSlider slider={CustomSlider} first={2700} onRelease={onRelease} />);
  await expect.element(slider).toHaveAttribute('aria-valuetext', '2700 K');

  await userEvent.tab();
  await userEvent.keyboard('{ArrowRight}{PageUp}');

  expect(onRelease.mock.calls).toEqual([[2738], [3118]]);
  await expect.element(slider).toHaveAttribute('aria-valuetext', '3118 K');
});

it.each([
  ['at the left end for a white below the range', { kelvin: 2500, position: 0 }],
  ['at the right end for a white above the range', { kelvin: 7000, position: 1 }],
  ['in the middle if no lamp is connected', { kelvin: 0, position: 0.5 }],
])('the knob is %s', async (_, { kelvin, position }) => {
  await showSlider(<ChangingSlider next={kelvin} />);
  await expect.poll(getKnobPosition).toBeCloseTo(0.5);

  await page.getByRole('button', { name: 'Next' }).click();

  await expect.element(slider).toHaveTextContent(`${kelvin}K`);
  // The knob starts late, and for some values it doesn't move.
  await new Promise((resolve) => setTimeout(resolve, 300));
  await expect.poll(getKnobPosition).toBeCloseTo(position);
});

/** A slider in the middle of its range, with a button that sets the next value. */
function ChangingSlider({ next }: { next: number }) {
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
  const boxes = [...slider.element().querySelectorAll('div')].map((part) => part.getBoundingClientRect());
  const knob = boxes.find(({ width }) => width === 16) ?? new DOMRect();
  const centre = knob.left + knob.width / 2 - slider.element().getBoundingClientRect().left;
  return (centre - BAR.left) / BAR.width;
}
