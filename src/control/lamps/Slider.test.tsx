import { beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ListContext } from '#/ui/scroll/ListContext';
import { Slider } from './Slider';
import { fingerOn, mouseOn } from './testing/gestures';
import { ControlledSlider, showSlider, slider } from './testing/sliders';

const mouse = mouseOn(slider);
const finger = fingerOn(slider);
const onRelease = vi.fn<(value: number) => void>();
beforeEach(() => {
  onRelease.mockReset();
});

// The slider shows its value in percent. While the user changes it, the number is on the knob, without the "%".

/** The part of the slider on which the knob moves, in pixels from the slider's left end. It begins at 1 percent. */
const BAR = { left: 64, width: 221 };
const at = (percent: number) => BAR.left + ((percent - 1) / (100 - 1)) * BAR.width;
const RIGHT_OF_SLIDER = 1000;
const LEFT_OF_SLIDER = -50;

function stopTimers(...toFake: ('performance' | 'setTimeout' | 'clearTimeout')[]) {
  vi.useFakeTimers({ toFake });
  onTestFinished(() => void vi.useRealTimers());
}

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
    // On a busy machine, real timers would already report the second value.
    stopTimers('performance', 'setTimeout', 'clearTimeout');

    mouse.press(at(20));
    mouse.move(at(30));
    mouse.move(at(40));
    mouse.move(at(60));
    mouse.move(RIGHT_OF_SLIDER);
    mouse.release(RIGHT_OF_SLIDER);
    vi.advanceTimersByTime(1000); // no report follows

    expect(reports).toEqual(['moves to 30', 'stays at 100']);
  });

  it('shows the new value, but returns to the old one if the parent doesn’t apply it', async () => {
    await showSlider(<Slider value={20} />);
    await expect.element(slider).toHaveTextContent('20%');

    mouse.press(at(20));
    mouse.move(at(60));
    await expect.element(slider).toHaveTextContent('60');

    mouse.release(at(60));
    await expect.element(slider).toHaveTextContent('20%');
  });

  it('isn’t interrupted by the end of the previous drag', async () => {
    await showSlider(<Slider value={50} />);
    stopTimers('setTimeout', 'clearTimeout');

    const previousDragTo = at(20);
    mouse.press(previousDragTo);
    mouse.release(previousDragTo);
    await expect.element(slider).toHaveTextContent('20%');

    mouse.press(at(20));
    mouse.move(at(60));
    vi.advanceTimersByTime(100); // without the new drag, the slider would now return to the parent's 50 %
    await expect.element(slider).toHaveTextContent('60');
  });
});

describe('a tap', () => {
  it('sets the nearest step', async () => {
    await showSlider(<Slider value={50} step={10} onRelease={onRelease} />);
    finger.press(at(68));
    finger.release(at(68));
    expect(onRelease.mock.calls).toEqual([[70]]);
  });

  it('reports only the difference on a slider for relative changes', async () => {
    await showSlider(<Slider value={50} relativeChange onRelease={onRelease} />);
    finger.press(at(70));
    finger.release(at(70));
    expect(onRelease.mock.calls).toEqual([[70 - 50]]);
  });

  it('does nothing on a disabled slider', async () => {
    await showSlider(<Slider value={50} enabled={false} onRelease={onRelease} />);
    finger.press(at(70));
    finger.release(at(70));
    expect(onRelease).not.toHaveBeenCalled();
  });
});

describe('in a list that scrolls', () => {
  /** Rests the finger for 200 ms. After 150 ms, a touch is meant for the slider and not for scrolling. */
  const holdFinger = () => new Promise((resolve) => setTimeout(resolve, 200));
  beforeEach(() =>
    showSlider(
      <ListContext value={{ sliderTouchControl: true }}>
        <Slider value={50} onRelease={onRelease} />
      </ListContext>,
    ),
  );

  it('a short touch does nothing', () => {
    finger.press(at(70));
    finger.move(at(80));
    finger.release(at(80));
    expect(onRelease).not.toHaveBeenCalled();
  });

  it('a drag sets the value after the finger has rested', async () => {
    finger.press(at(50));
    await holdFinger();
    finger.move(LEFT_OF_SLIDER);
    finger.release(LEFT_OF_SLIDER);
    expect(onRelease.mock.calls).toEqual([[1]]);
  });

  it('a drag that the browser uses for scrolling does nothing', async () => {
    finger.press(at(50));
    await holdFinger();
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

  it('only the first one sets the value, even if the browser never reports that it is lifted', async () => {
    finger.press(at(50));
    finger.move(at(60));
    await expect.element(slider).toHaveTextContent('60');

    secondFinger.press(at(90));
    secondFinger.move(at(80));
    secondFinger.release(at(80)); // The browser also reports that no finger is left.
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
  // The parent of this slider applies each value, so that the next key starts there.
  await showSlider(<ControlledSlider slider={Slider} first={50} onRelease={onRelease} />);
  (slider.element() as HTMLElement).focus();

  await userEvent.keyboard('{ArrowRight>3}'); // three repetitions
  await expect.element(slider).toHaveTextContent('53');
  expect(onRelease).not.toHaveBeenCalled();

  await userEvent.keyboard('{/ArrowRight}{PageDown}{End}');
  expect(onRelease.mock.calls).toEqual([[53], [43], [100]]);
});
