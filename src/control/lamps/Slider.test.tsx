import { type ReactNode, useState } from 'react';
import { View } from 'react-native';
import { afterEach, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { renderInKit } from '#/ui/kitPage/renderInKit';
import { ListContext } from '#/ui/scroll/ListContext';
import { pressKey } from '#/ui/testing/pressKey';
import { untilMeasured } from '#/ui/testing/untilMeasured';
import { findKnob, fingerOn, mouseOn, placeOnSlider } from '../testing/gestures';
import { Slider } from './Slider';

const slider = page.getByRole('slider');
const mouse = mouseOn(slider);
const finger = fingerOn(slider);
const onRelease = vi.fn<(value: number) => void>();
beforeEach(() => {
  onRelease.mockReset();
});

// The slider goes from 1 to 100 percent, and shows its value. While the user changes the value, it is on the knob,
// without the "%".

// Places in shares of the slider's width, from its left edge.
const RIGHT_OF_SLIDER = 3;
const LEFT_OF_SLIDER = -0.2;

it('the bar begins to the right of the percentage, and the knob stays on the slider at 100 percent', async () => {
  await showSlider(<Slider value={100} />);

  const { left, right, width } = slider.element().getBoundingClientRect();
  const barLeft = left + at(1) * width;
  expect(barLeft).toBeGreaterThan(page.getByText('100%').element().getBoundingClientRect().right);
  expect(findKnob(slider).getBoundingClientRect().right).toBeLessThan(right);
});

describe('a drag', () => {
  it('reports its first and its last value if it takes only a moment', async () => {
    const reports: string[] = [];
    await showSlider(
      <Slider
        value={20}
        onChange={(value) => reports.push(`moves to ${value}`)}
        onRelease={(value) => reports.push(`stays at ${value}`)}
      />,
    );
    stopTime(); // The slider limits how often it reports, so no time may pass during the drag.

    mouse.press(at(20));
    mouse.move(at(30));
    mouse.move(at(40));
    mouse.move(at(60));
    mouse.move(RIGHT_OF_SLIDER);
    mouse.release(RIGHT_OF_SLIDER);
    vi.advanceTimersByTime(1000); // no report follows

    expect(reports).toEqual(['moves to 30', 'stays at 100']);
  });

  it('shows the new value, and returns to the old one if its `value` doesn’t change', async () => {
    await showSlider(<Slider value={20} />); // stays at 20, whatever the slider reports
    await expect.element(slider).toHaveTextContent('20%');

    mouse.press(at(20));
    mouse.move(at(60));
    await expect.element(slider).toHaveTextContent('60');

    mouse.release(at(60));
    await expect.element(slider).toHaveTextContent('20%');
  });

  it('isn’t interrupted by the end of the previous drag', async () => {
    await showSlider(<Slider value={50} />);
    stopTime();

    // After a drag, the slider shows the new value for a moment, and then returns to its old value of 50 percent.
    mouse.press(at(20));
    mouse.release(at(20));
    await expect.element(slider).toHaveTextContent('20%');

    mouse.press(at(20));
    mouse.move(at(60));
    vi.advanceTimersByTime(100); // Without the new drag, the slider would return to 50 percent now.
    await expect.element(slider).toHaveTextContent('60');
  });
});

describe('a tap', () => {
  // After a tap, browsers also report a click of the mouse. The app ignores the mouse until that click has ended.
  afterEach(() => mouse.release());

  it('sets the nearest step', async () => {
    await showSlider(<Slider value={50} step={10} onRelease={onRelease} />);
    finger.press(at(68));
    finger.release(at(68));
    expect(onRelease.mock.calls).toEqual([[70]]);
  });

  it('reports only the difference on a slider for relative changes, but shows the new value', async () => {
    await showSlider(<Slider value={50} relativeChange onRelease={onRelease} />);
    stopTime(); // The slider soon returns to its old value, because this test doesn't change it.
    finger.press(at(70));
    finger.release(at(70));
    expect(onRelease.mock.calls).toEqual([[70 - 50]]);
    await expect.element(slider).toHaveTextContent('70%');
  });

  it('does nothing on a disabled slider', async () => {
    await showSlider(<Slider value={50} enabled={false} onRelease={onRelease} />);
    finger.press(at(70));
    finger.release(at(70));
    expect(onRelease).not.toHaveBeenCalled();
  });
});

// A finger that rests for 150 ms is meant for the slider. Otherwise, it scrolls the list.
describe('in a list that scrolls', () => {
  const wait200Ms = () => new Promise((resolve) => setTimeout(resolve, 200));
  beforeEach(() =>
    showSlider(
      <ListContext value={{ sliderTouchControl: true }}>
        <Slider value={50} onRelease={onRelease} />
      </ListContext>,
    ),
  );

  it('a short touch does nothing', async () => {
    finger.press(at(70));
    finger.move(at(80));
    finger.release(at(80));
    await wait200Ms(); // the slider must not take the touch for a resting finger now
    expect(onRelease).not.toHaveBeenCalled();
  });

  it('a drag sets the value after the finger has rested', async () => {
    finger.press(at(50));
    await wait200Ms();
    finger.move(LEFT_OF_SLIDER);
    finger.release(LEFT_OF_SLIDER);
    expect(onRelease.mock.calls).toEqual([[1]]); // the lowest value
  });

  it('a drag that the browser uses for scrolling does nothing', async () => {
    finger.press(at(50));
    await wait200Ms();
    finger.move(at(60));
    slider.element().dispatchEvent(new PointerEvent('pointercancel', { bubbles: true }));
    finger.move(at(70));
    finger.release(at(70));
    expect(onRelease).not.toHaveBeenCalled();
  });
});

describe('with two fingers', () => {
  const secondFinger = fingerOn(slider, 1);
  beforeEach(() => showSlider(<Slider value={50} onRelease={onRelease} />));

  it('only the first one sets the value, even if the second one is lifted first', async () => {
    finger.press(at(50));
    finger.move(at(60));
    await expect.element(slider).toHaveTextContent('60');

    secondFinger.press(at(90));
    secondFinger.move(at(80));
    // The browser now reports that no finger is left, so the drag ends with the first finger's value.
    secondFinger.release(at(80));
    expect(onRelease.mock.calls).toEqual([[60]]);
  });

  it('zooming the page changes nothing', () => {
    finger.press(at(50));
    secondFinger.press(at(90)); // before the first finger has moved, so the user zooms instead of dragging
    finger.move(at(20));
    finger.release(at(20));
    expect(onRelease).not.toHaveBeenCalled();
  });
});

it('a held key moves the knob, and sets the value when it is released', async () => {
  await showSlider(<ControlledSlider />);

  await pressKey(slider, '{ArrowRight>3}'); // three repetitions
  await expect.element(slider).toHaveTextContent('53');
  expect(onRelease).not.toHaveBeenCalled();

  await userEvent.keyboard('{/ArrowRight}{PageDown}{End}');
  expect(onRelease.mock.calls).toEqual([[53], [43], [100]]);
});

/** Shows a slider that is 300 pixels wide, and waits until it has measured itself. */
async function showSlider(element: ReactNode): Promise<void> {
  renderInKit(<View style={{ width: 300 }}>{element}</View>);
  await expect.element(slider).toBeVisible();
  await untilMeasured(slider.element());
}

/** A slider whose parent applies each chosen value, so that the next key starts there. */
function ControlledSlider() {
  const [value, setValue] = useState(50);
  const apply = (next: number) => {
    setValue(next);
    onRelease(next);
  };
  return <Slider value={value} onRelease={apply} />;
}

/** Returns where to touch the slider for a value from 1 to 100 percent. */
const at = (percent: number) => placeOnSlider(slider, (percent - 1) / (100 - 1));

/** Stops the time until the end of the test. It only passes when the test advances it. */
function stopTime(): void {
  vi.useFakeTimers({ toFake: ['performance', 'setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
}
