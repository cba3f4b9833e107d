import { useState } from 'react';
import { View } from 'react-native';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { Button } from '#/ui/Button';
import { renderInKit } from '#/ui/kitPage/renderInKit';
import { ListContext } from '#/ui/scroll/ListContext';
import { CustomSlider } from './CustomSlider';
import { Slider, type SliderProps } from './Slider';

const WIDTH = 300;
/** The range of the knob, in points from the left edge. */
const [FIRST, LAST] = [64, 285];
const at = (share: number) => FIRST + share * (LAST - FIRST);

const slider = page.getByRole('slider');
const pause = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds));
/** Resolves after the slider has measured itself. Its own observers were registered earlier, so they run first. */
const measured = () =>
  new Promise((resolve) => new ResizeObserver(() => setTimeout(resolve)).observe(slider.element()));

async function show(props: SliderProps, isInList = false) {
  renderInKit(
    <View style={{ width: WIDTH }}>
      <ListContext value={{ sliderTouchControl: isInList }}>
        <Slider {...props} />
      </ListContext>
    </View>,
  );
  await expect.element(slider).toBeVisible();
  await measured();
}

function mouse(type: string, x: number) {
  const element = slider.element();
  const { left, top } = element.getBoundingClientRect();
  const place = { clientX: left + x, clientY: top + 15, buttons: type === 'mouseup' ? 0 : 1 };
  element.dispatchEvent(new MouseEvent(type, { bubbles: true, cancelable: true, ...place }));
}

function finger(type: 'touchstart' | 'touchmove' | 'touchend', x: number, identifier = 0) {
  const target = slider.element();
  const { left, top } = target.getBoundingClientRect();
  const [clientX, clientY] = [left + x, top + 15];
  const touch = new Touch({ identifier, target, clientX, clientY, pageX: clientX, pageY: clientY });
  const touches = type === 'touchend' ? [] : [touch];
  const which = { touches, targetTouches: touches, changedTouches: [touch] };
  target.dispatchEvent(new TouchEvent(type, { bubbles: true, cancelable: true, ...which }));
}

test('a slider reports some values during a drag, the last one on release, and none later', async () => {
  const reports: string[] = [];
  await show({
    value: 20,
    onChange: (value) => reports.push(`moves to ${value}`),
    onRelease: (value) => reports.push(`stays at ${value}`),
  });
  await expect.element(slider).toHaveTextContent('20%');
  // On a busy machine, real timers would already report the second value.
  vi.useFakeTimers({ toFake: ['performance', 'setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  mouse('mousedown', at(0.2));
  for (const share of [0.3, 0.4, 0.6]) mouse('mousemove', at(share));
  await expect.element(slider).toHaveTextContent('60');
  mouse('mousemove', 1000);
  mouse('mouseup', 1000);
  vi.advanceTimersByTime(1000);
  expect(reports).toEqual(['moves to 31', 'stays at 100']);
  // The parent didn't apply the new value, so the old one is shown again.
  await expect.element(slider).toHaveTextContent('20%');
});

test('a slider shows the value at which it is held, even if the previous value is reset at that moment', async () => {
  await show({ value: 50 });
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  mouse('mousedown', at(0.2));
  mouse('mouseup', at(0.2));
  await expect.element(slider).toHaveTextContent('21%');
  mouse('mousedown', at(0.2));
  mouse('mousemove', at(0.6));
  vi.advanceTimersByTime(100); // before a slow phone has rendered the move
  await expect.element(slider).toHaveTextContent('60');
});

test.each<[string, SliderProps, isInList: boolean, press: () => unknown, expected: number[]]>([
  [
    'a relative slider',
    { value: 50, relativeChange: true },
    false,
    () => [mouse('mousedown', at(0.7)), mouse('mouseup', at(0.7))],
    [20],
  ],
  [
    'a tap outside a list',
    { value: 50, step: 10 },
    false,
    () => [finger('touchstart', at(0.68)), finger('touchend', at(0.68))],
    [70],
  ],
  [
    'a tap in a list, which may be meant for scrolling',
    { value: 50 },
    true,
    () => [finger('touchstart', at(0.7)), finger('touchmove', at(0.8)), finger('touchend', at(0.8))],
    [],
  ],
  [
    'a drag in a list',
    { value: 50 },
    true,
    async () => {
      finger('touchstart', at(0.5));
      await pause(200);
      finger('touchmove', -50);
      finger('touchend', -50);
    },
    [1],
  ],
  [
    'a drag that the browser uses for scrolling',
    { value: 50 },
    true,
    async () => {
      finger('touchstart', at(0.5));
      await pause(200);
      finger('touchmove', at(0.6));
      slider.element().dispatchEvent(new PointerEvent('pointercancel', { bubbles: true }));
      finger('touchmove', at(0.7));
      finger('touchend', at(0.7));
    },
    [],
  ],
  [
    'a drag while another finger is on the slider and is lifted last',
    { value: 50 },
    false,
    async () => {
      finger('touchstart', at(0.5));
      finger('touchmove', at(0.6));
      await expect.element(slider).toHaveTextContent('60');
      finger('touchstart', at(0.9), 1);
      finger('touchmove', at(0.8), 1);
      finger('touchend', at(0.8), 1);
    },
    [60],
  ],
  [
    'two fingers that zoom',
    { value: 50 },
    false,
    () => {
      finger('touchstart', at(0.5));
      finger('touchstart', at(0.9), 1);
      finger('touchmove', at(0.2));
      finger('touchend', at(0.2));
    },
    [],
  ],
  [
    'a disabled slider',
    { value: 50, enabled: false },
    false,
    () => [mouse('mousedown', at(0.7)), mouse('mouseup', at(0.7))],
    [],
  ],
])('reports only intended values for %s', async (_, props, isInList, press, expected) => {
  const onRelease = vi.fn();
  await show({ ...props, onRelease }, isInList);
  await press();
  expect(onRelease.mock.calls.flat()).toEqual(expected);
});

interface OwnerProps {
  slider: typeof Slider | typeof CustomSlider;
  first: number;
  onRelease(value: number): void;
}

/** A parent that applies the chosen value. */
function Owner({ slider: Control, first, onRelease }: OwnerProps) {
  const [value, setValue] = useState(first);
  return (
    <Control
      step={1}
      value={value}
      onRelease={(next) => {
        setValue(next);
        onRelease(next);
      }}
    />
  );
}

test('a key moves the knob while it is held down, and sets the value when it is released', async () => {
  const onRelease = vi.fn();
  renderInKit(<Owner slider={Slider} first={50} onRelease={onRelease} />);
  await expect.element(slider).toHaveTextContent('50%');
  (slider.element() as HTMLElement).focus();
  await userEvent.keyboard('{ArrowRight>3}');
  await expect.element(slider).toHaveTextContent('53');
  expect(onRelease).not.toHaveBeenCalled();
  await userEvent.keyboard('{/ArrowRight}{PageDown}{End}');
  expect(onRelease.mock.calls).toEqual([[53], [43], [100]]);
});

test('temperatures are as exact as the position of the finger', async () => {
  const onRelease = vi.fn();
  renderInKit(
    <View style={{ width: WIDTH }}>
      <CustomSlider value={2700} onRelease={onRelease} />
    </View>,
  );
  await expect.element(slider).toHaveTextContent('2700K');
  await measured();
  mouse('mousedown', 200);
  mouse('mouseup', 200);
  // The knob is at 125 of 210 points.
  expect(onRelease.mock.calls[0]![0]).toBeCloseTo(2700 + (3800 * 125) / 210, 3);
});

/** Returns the position of the knob, from 0 at the left end to 1 at the right end. */
function knobPlace() {
  const [{ left, width } = new DOMRect()] = [...slider.element().querySelectorAll('div')]
    .map((element) => element.getBoundingClientRect())
    .filter((place) => place.width === 16);
  return (left + width / 2 - slider.element().getBoundingClientRect().left - 75) / (WIDTH - 90);
}

function Whites({ next }: { next: number }) {
  const [value, setValue] = useState(4600);
  return (
    <View style={{ width: WIDTH }}>
      <CustomSlider value={value} />
      <Button text="Next" onPress={() => setValue(next)} />
    </View>
  );
}

test.each([
  { kelvin: 2500, place: 0 },
  { kelvin: 7000, place: 1 },
  // No lamp is connected.
  { kelvin: 0, place: 0.5 },
])('the knob for $kelvin K is at $place of the bar', async ({ kelvin, place }) => {
  renderInKit(<Whites next={kelvin} />);
  await expect.poll(knobPlace).toBeCloseTo(0.5);
  await page.getByRole('button', { name: 'Next' }).click();
  await expect.element(slider).toHaveTextContent(`${kelvin}K`);
  await pause(300); // the knob starts late, and for some values it doesn't move
  await expect.poll(knobPlace).toBeCloseTo(place);
});

test('a key changes the white by a hundredth of its range, and its label is in kelvin', async () => {
  const onRelease = vi.fn();
  renderInKit(<Owner slider={CustomSlider} first={2700} onRelease={onRelease} />);
  await expect.element(slider).toHaveAttribute('aria-valuetext', '2700 K');
  await userEvent.tab();
  await userEvent.keyboard('{ArrowRight}{PageUp}');
  expect(onRelease.mock.calls.flat()).toEqual([2738, 3118]);
  await expect.element(slider).toHaveAttribute('aria-valuetext', '3118 K');
});
