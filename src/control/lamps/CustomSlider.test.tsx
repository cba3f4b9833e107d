import { useState } from 'react';
import { View } from 'react-native';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { Button } from '#/ui/Button';
import { renderInKit } from '#/ui/kitPage/renderInKit';
import { pressKey } from '#/ui/testing/pressKey';
import { untilMeasured } from '#/ui/testing/untilMeasured';
import { findKnob, mouseOn, placeOnSlider } from '../testing/gestures';
import { CustomSlider } from './CustomSlider';

// This slider sets the white of lamps, from 2700 K at the left end to 6500 K at the right end.

const slider = page.getByRole('slider');
const onRelease = vi.fn<(kelvin: number) => void>();
beforeEach(() => {
  onRelease.mockReset();
  renderInKit(<SliderWithButtons />);
});

it('a tap sets the exact white of its position', async () => {
  await untilMeasured(slider.element()); // until then, the slider ignores the mouse

  const aThird = placeOnSlider(slider, 1 / 3);
  mouseOn(slider).press(aThird);
  mouseOn(slider).release(aThird);

  // A third of the way from 2700 to 6500, without rounding.
  expect(onRelease).toHaveBeenCalledExactlyOnceWith(expect.closeTo(3966.667, 3));
});

// The range is 3800 K wide.
it('arrow keys change the white by a hundredth of the range, and page keys by a tenth', async () => {
  await pressKey(slider, '{ArrowRight}{PageUp}');
  expect(onRelease.mock.calls).toEqual([[4638], [5018]]);
});

it('screen readers read out the white in kelvin', async () => {
  await expect.element(slider).toHaveAttribute('aria-valuetext', '4600 K');
});

describe('the knob', () => {
  beforeEach(async () => {
    await expect.poll(getKnobPosition).toBeCloseTo(0.5); // in the middle
  });

  it('moves to the left end for a white below the range', async () => {
    await page.getByRole('button', { name: 'Set 2500 K' }).click();
    await expect.element(slider).toHaveTextContent(/^2500K$/);
    await expect.poll(getKnobPosition).toBeCloseTo(0);
    const unit = page.getByText('K', { exact: true }).element().getBoundingClientRect();
    expect(findKnob(slider).getBoundingClientRect().left).toBeGreaterThan(unit.right);
  });

  it('moves to the right end for a white above the range', async () => {
    await page.getByRole('button', { name: 'Set 7000 K' }).click();
    await expect.element(slider).toHaveTextContent(/^7000K$/);
    await expect.poll(getKnobPosition).toBeCloseTo(1);
    const { right } = slider.element().getBoundingClientRect();
    expect(findKnob(slider).getBoundingClientRect().right).toBeLessThan(right);
  });

  it('stays where it is when no lamp is connected any more', async () => {
    await page.getByRole('button', { name: 'Disconnect' }).click();
    await expect.element(slider).toHaveTextContent(/^0K$/);

    const LONGER_THAN_A_MOVE = 300;
    await new Promise((resolve) => setTimeout(resolve, LONGER_THAN_A_MOVE));
    expect(getKnobPosition()).toBeCloseTo(0.5);
  });
});

/** A slider in the middle of its range, with buttons that set another white. */
function SliderWithButtons() {
  const [kelvin, setKelvin] = useState(4600);
  const apply = (next: number) => {
    setKelvin(next);
    onRelease(next);
  };
  return (
    <View style={{ width: 300 }}>
      <CustomSlider value={kelvin} onRelease={apply} />
      <Button text="Set 2500 K" onPress={() => setKelvin(2500)} />
      <Button text="Set 7000 K" onPress={() => setKelvin(7000)} />
      <Button text="Disconnect" onPress={() => setKelvin(0)} />
    </View>
  );
}

/** Returns where the centre of the knob is on the bar, from 0 at the left end to 1 at the right end. */
function getKnobPosition(): number {
  const knob = findKnob(slider);
  const bar = knob.parentElement!.getBoundingClientRect();
  const { left, width } = knob.getBoundingClientRect();
  return (left + width / 2 - bar.left) / bar.width;
}
