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
/** The knob's way, in points from the left edge. */
const [FIRST, LAST] = [64, 285];
const at = (share: number) => FIRST + share * (LAST - FIRST);

const slider = page.getByRole('slider');
const pause = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds));
/** Its own observers were there first, and have told it its size by then. */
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

test('tells values now and then while it moves, the last one at the release and none later', async () => {
  const heard: string[] = [];
  await show({
    value: 20,
    onChange: (value) => heard.push(`moves to ${value}`),
    onRelease: (value) => heard.push(`stays at ${value}`),
  });
  await expect.element(slider).toHaveTextContent('20%');
  // On a busy machine the second value would already be due.
  vi.useFakeTimers({ toFake: ['performance', 'setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  mouse('mousedown', at(0.2));
  for (const share of [0.3, 0.4, 0.6]) mouse('mousemove', at(share));
  await expect.element(slider).toHaveTextContent('60');
  mouse('mousemove', 1000);
  mouse('mouseup', 1000);
  vi.advanceTimersByTime(1000);
  expect(heard).toEqual(['moves to 31', 'stays at 100']);
  // Its owner did not take the value over.
  await expect.element(slider).toHaveTextContent('20%');
});

test('shows where it is held, also when the time for its owner to take the last value over ends just then', async () => {
  await show({ value: 50 });
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  mouse('mousedown', at(0.2));
  mouse('mouseup', at(0.2));
  await expect.element(slider).toHaveTextContent('21%');
  mouse('mousedown', at(0.2));
  mouse('mousemove', at(0.6));
  vi.advanceTimersByTime(100); // before a slow phone has drawn the move
  await expect.element(slider).toHaveTextContent('60');
});

test.each<[string, SliderProps, isInList: boolean, press: () => unknown, heard: number[]]>([
  [
    'told as a change',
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
    'a tap in a list, which may belong to its scrolling',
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
    'a drag that the browser takes for scrolling',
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
    'a drag while another finger rests on it and is lifted last',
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
    'while it is off',
    { value: 50, enabled: false },
    false,
    () => [mouse('mousedown', at(0.7)), mouse('mouseup', at(0.7))],
    [],
  ],
])('%s', async (_, props, isInList, press, heard) => {
  const onRelease = vi.fn();
  await show({ ...props, onRelease }, isInList);
  await press();
  expect(onRelease.mock.calls.flat()).toEqual(heard);
});

interface OwnerProps {
  slider: typeof Slider | typeof CustomSlider;
  first: number;
  onRelease(value: number): void;
}

/** Takes over what is chosen. */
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

test('a key that is held down moves the knob and counts once it is let go', async () => {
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

test('white light is chosen as exactly as the finger points', async () => {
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
  // 125 of 210 points.
  expect(onRelease.mock.calls[0]![0]).toBeCloseTo(2700 + (3800 * 125) / 210, 3);
});

/** Where the knob is, from 0 at the left end to 1 at the right. */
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
])('a white of $kelvin K has its knob at $place of the bar', async ({ kelvin, place }) => {
  renderInKit(<Whites next={kelvin} />);
  await expect.poll(knobPlace).toBeCloseTo(0.5);
  await page.getByRole('button', { name: 'Next' }).click();
  await expect.element(slider).toHaveTextContent(`${kelvin}K`);
  await pause(300); // the knob sets out late, and not at all for some
  await expect.poll(knobPlace).toBeCloseTo(place);
});

test('a key moves the whites by a hundredth of their range, and their value is told in kelvin', async () => {
  const onRelease = vi.fn();
  renderInKit(<Owner slider={CustomSlider} first={2700} onRelease={onRelease} />);
  await expect.element(slider).toHaveAttribute('aria-valuetext', '2700 K');
  await userEvent.tab();
  await userEvent.keyboard('{ArrowRight}{PageUp}');
  expect(onRelease.mock.calls.flat()).toEqual([2738, 3118]);
  await expect.element(slider).toHaveAttribute('aria-valuetext', '3118 K');
});
