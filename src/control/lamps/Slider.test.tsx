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

/** Returns where the knob is at this value, in pixels from the slider's left end. */
const at = (percent: number) => 64 + ((percent - 1) / 99) * 221;

function stopTimers(...toFake: ('performance' | 'setTimeout' | 'clearTimeout')[]) {
  vi.useFakeTimers({ toFake });
  onTestFinished(() => void vi.useRealTimers());
}

describe('a drag', () => {
  it('reports some values, the last one on release, and none later', async () => {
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
    mouse.move(1000);
    mouse.release(1000);
    vi.advanceTimersByTime(1000);

    expect(reports).toEqual(['moves to 30', 'stays at 100']);
  });

  it('shows the new value, and then the old one again if the parent doesn’t apply the new one', async () => {
    await showSlider(<Slider value={20} />);
    await expect.element(slider).toHaveTextContent('20%');

    mouse.press(at(20));
    mouse.move(at(60));
    await expect.element(slider).toHaveTextContent('60');

    mouse.release(at(60));
    await expect.element(slider).toHaveTextContent('20%');
  });

  it('shows the value even if the previous one is reset while the slider is held', async () => {
    await showSlider(<Slider value={50} />);
    stopTimers('setTimeout', 'clearTimeout');
    mouse.press(at(20));
    mouse.release(at(20));
    await expect.element(slider).toHaveTextContent('20%');

    mouse.press(at(20));
    mouse.move(at(60));
    vi.advanceTimersByTime(100); // before a slow phone has rendered the move

    await expect.element(slider).toHaveTextContent('60');
  });
});

describe('a tap', () => {
  it('sets the nearest value', async () => {
    await showSlider(<Slider value={50} step={10} onRelease={onRelease} />);
    finger.press(at(68));
    finger.release(at(68));
    expect(onRelease.mock.calls).toEqual([[70]]);
  });

  it('reports only the difference on a slider for relative changes', async () => {
    await showSlider(<Slider value={50} relativeChange onRelease={onRelease} />);
    finger.press(at(70));
    finger.release(at(70));
    expect(onRelease.mock.calls).toEqual([[20]]);
  });

  it('does nothing on a disabled slider', async () => {
    await showSlider(<Slider value={50} enabled={false} onRelease={onRelease} />);
    finger.press(at(70));
    finger.release(at(70));
    expect(onRelease).not.toHaveBeenCalled();
  });
});

describe('in a list that scrolls', () => {
  /** After this time, a touch is meant for the slider and not for scrolling. */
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
    finger.move(-50);
    finger.release(-50);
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

  it('the first one sets the value, even if it is lifted first', async () => {
    finger.press(at(50));
    finger.move(at(60));
    await expect.element(slider).toHaveTextContent('60');
    secondFinger.press(at(90));
    secondFinger.move(at(80));
    secondFinger.release(at(80));
    expect(onRelease.mock.calls).toEqual([[60]]);
  });

  it('nothing changes while they zoom the page', () => {
    finger.press(at(50));
    secondFinger.press(at(90));
    finger.move(at(20));
    finger.release(at(20));
    expect(onRelease).not.toHaveBeenCalled();
  });
});

it('a key moves the knob while it is held down, and sets the value when it is released', async () => {
  await showSlider(<ControlledSlider slider={Slider} first={50} onRelease={onRelease} />);
  (slider.element() as HTMLElement).focus();

  await userEvent.keyboard('{ArrowRight>3}'); // three repetitions
  await expect.element(slider).toHaveTextContent('53');
  expect(onRelease).not.toHaveBeenCalled();

  await userEvent.keyboard('{/ArrowRight}{PageDown}{End}');
  expect(onRelease.mock.calls).toEqual([[53], [43], [100]]);
});
