import { useState } from 'react';
import { Text, View } from 'react-native';
import { beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { themes } from '#/core/themes/themes';
import { FIRST_RETRY_DELAY } from '#/core/time';
import type { NetworkState } from '#/platform/network';
import { phoneEvents } from '#/platform/phoneLink';
import { AnimatedScaleAndRotateIcon } from './AnimatedIcon';
import { CustomToastInfo } from './alerts/toastConfig';
import { BasicSlider } from './BasicSlider';
import { BottomSheet } from './BottomSheet';
import { Button, type ButtonProps } from './Button';
import { Card } from './Card';
import { Dropdown, useDropdownToggle } from './Dropdown';
import { Egg } from './Egg';
import { Input } from './Input';
import { renderInKit } from './kitPage/renderInKit';
import { ListItem } from './ListItem';
import { RowCard } from './RowCard';
import { Swipeout } from './Swipeout';
import { Toggle } from './Toggle';

const button = (name: string) => page.getByRole('button', { name });

/** Drags with the mouse, in several steps as a hand does. */
async function drag(target: Element, dx: number, dy = 0, losesFocus = false) {
  const box = target.getBoundingClientRect();
  const [x, y] = [box.left + box.width / 2, box.top + box.height / 2];
  const fire = (type: string, at: number) =>
    (document.elementFromPoint(x, y) ?? target).dispatchEvent(
      new MouseEvent(type, {
        bubbles: true,
        cancelable: true,
        clientX: x + dx * at,
        clientY: y + dy * at,
        button: 0,
        buttons: type === 'mouseup' ? 0 : 1,
      }),
    );
  fire('mousedown', 0);
  for (const at of [0.25, 0.5, 0.75, 1]) {
    fire('mousemove', at);
    await new Promise(requestAnimationFrame);
  }
  if (losesFocus) window.dispatchEvent(new FocusEvent('blur'));
  else fire('mouseup', 1);
}

function Saving() {
  const [isSaving, setIsSaving] = useState(false);
  return <Button text="Save" loading={isSaving} onPress={() => setIsSaving(true)} />;
}

describe('Button', () => {
  test.each<[string, number, ButtonProps]>([
    ['by default', 1, {}],
    ['disabled', 0, { disabled: true }],
    ['looking disabled', 1, { disabled: true, onlyDisabledStyling: true }],
    ['loading', 0, { loading: true }],
    ['loading and looking disabled', 0, { loading: true, disabled: true, onlyDisabledStyling: true }],
  ])('%s: calls `onPress` %i times', async (_, presses, look) => {
    const onPress = vi.fn();
    renderInKit(<Button text="Save" onPress={onPress} {...look} />);
    await userEvent.click(button('Save'), { force: true });
    expect(onPress).toHaveBeenCalledTimes(presses);
  });

  test('keeps the focus while it is loading', async () => {
    renderInKit(<Saving />);
    await userEvent.tab();
    await userEvent.keyboard('{Enter}');
    await expect.element(button('Save')).toHaveAttribute('aria-busy', 'true');
    await expect.element(button('Save')).toHaveFocus();
  });

  test('keeps its width while it is loading', async () => {
    const widthOf = async (loading: boolean) => {
      renderInKit(<Button text="A rather long title" loading={loading} />);
      await expect.element(button('A rather long title')).toBeVisible();
      return button('A rather long title').element().getBoundingClientRect().width;
    };
    expect(await widthOf(true)).toBe(await widthOf(false));
  });
});

test('an icon turns and shrinks while it is pressed, and then returns', async () => {
  const onPress = vi.fn();
  renderInKit(
    <AnimatedScaleAndRotateIcon duration={755 / 2} accessibilityLabel="Edit" onPress={onPress}>
      <Text>E</Text>
    </AnimatedScaleAndRotateIcon>,
  );
  await expect.element(button('Edit')).toBeVisible();
  const icon = page.getByText('E', { exact: true }).element();
  const expectScale = (scale: number) =>
    vi.waitFor(() => {
      const { a, d } = new DOMMatrix(getComputedStyle(icon.parentElement!).transform);
      expect([a, d]).toEqual([expect.closeTo(scale), expect.closeTo(scale)]);
    });
  icon.dispatchEvent(new MouseEvent('mousedown', { bubbles: true, cancelable: true, buttons: 1 }));
  await expectScale(-0.7);
  expect(onPress).not.toHaveBeenCalled();
  icon.dispatchEvent(new MouseEvent('mouseup', { bubbles: true, cancelable: true }));
  icon.dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true }));
  await expectScale(1);
  expect(onPress).toHaveBeenCalledOnce();
});

test('a row that asks for confirmation acts only after "Yes"', async () => {
  const onPress = vi.fn();
  renderInKit(
    <ListItem label="Reset" confirmationTitle="Sure?" confirmationMessage="All is lost" onPress={onPress} />,
  );
  await userEvent.click(button('Reset'));
  await userEvent.click(button('No'));
  expect(onPress).not.toHaveBeenCalled();
  await userEvent.click(button('Reset'));
  await expect.element(page.getByRole('alertdialog', { name: 'Sure?' })).toHaveTextContent('All is lost');
  await userEvent.click(button('Yes'));
  expect(onPress).toHaveBeenCalledExactlyOnceWith();
});

test('a switch in a row can be pressed separately from the row', async () => {
  const [onPress, onChange] = [vi.fn(), vi.fn()];
  renderInKit(
    <ListItem label="Lamp" onPress={onPress} control={<Toggle value={false} onChange={onChange} />} />,
  );
  const toggle = page.getByRole('switch', { name: 'Lamp' });
  await expect.element(toggle).toBeVisible();
  (toggle.element() as HTMLElement).focus();
  await userEvent.keyboard('{Enter}');
  await userEvent.click(toggle);
  expect([onPress.mock.calls.length, onChange.mock.calls.length]).toEqual([0, 2]);
  const { left, top } = page.getByText('Lamp').element().getBoundingClientRect();
  (document.elementFromPoint(left + 2, top + 2) as HTMLElement).click();
  (button('Lamp').element() as HTMLElement).focus();
  await userEvent.keyboard('{Enter}');
  expect([onPress.mock.calls.length, onChange.mock.calls.length]).toEqual([2, 2]);
});

test('a switch moves immediately, and moves back if its parent keeps the old value', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const onChange = vi.fn();
  renderInKit(<ListItem label="Night light" rightElement={<Toggle value={false} onChange={onChange} />} />);
  const toggle = page.getByRole('switch', { name: 'Night light' });
  await userEvent.click(toggle);
  await expect.element(toggle).toBeChecked();
  (toggle.element() as HTMLElement).focus();
  await userEvent.keyboard(' ');
  await expect.element(toggle).not.toBeChecked();
  await userEvent.click(toggle);
  await expect.element(toggle).toBeChecked();
  vi.advanceTimersByTime(1000);
  await expect.element(toggle).not.toBeChecked();
  expect(onChange.mock.calls).toEqual([[true], [false], [true]]);
});

test('a card’s icon does not open the card', async () => {
  const [onPress, onIconPress] = [vi.fn(), vi.fn()];
  renderInKit(<Card title="News" iconName="link" onPress={onPress} onIconPress={onIconPress} />);
  await userEvent.click(page.getByText('News'), { force: true });
  expect([onPress.mock.calls.length, onIconPress.mock.calls.length]).toEqual([1, 0]);
  const { right, top, height } = page.getByText('News').element().getBoundingClientRect();
  const icon = document.elementFromPoint(right + 30, top + height / 2) as HTMLElement;
  icon.dispatchEvent(new MouseEvent('click', { bubbles: true }));
  expect([onPress.mock.calls.length, onIconPress.mock.calls.length]).toEqual([1, 1]);
});

test.each([
  ['after a while', undefined],
  ['as soon as the phone is online again', { isInternetReachable: true } as NetworkState],
])('a picture that failed to load is retried %s', async (_, network) => {
  const drawing = '<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"/>';
  const picture = URL.createObjectURL(new Blob([drawing], { type: 'image/svg+xml' }));
  const { set: load } = Object.getOwnPropertyDescriptor(HTMLImageElement.prototype, 'src')!;
  let attempts = 0;
  const loading = vi.spyOn(HTMLImageElement.prototype, 'src', 'set').mockImplementation(function (
    this: HTMLImageElement,
    address: string,
  ) {
    if (address === picture && attempts++ === 0) queueMicrotask(() => this.dispatchEvent(new Event('error')));
    else load!.call(this, address);
  });
  const { setTimeout: wait } = window;
  const waiting = vi
    .spyOn(window, 'setTimeout')
    .mockImplementation(((run: () => void, pause = 0) =>
      network && pause >= FIRST_RETRY_DELAY ? 0 : wait(run, pause)) as typeof wait);
  onTestFinished(() => {
    loading.mockRestore();
    waiting.mockRestore();
  });
  renderInKit(<Card title="News" imageURL={picture} />);
  const shown = () => document.querySelector(`[style*="${picture}"]`);
  await expect.poll(shown).toBeNull();
  await expect
    .poll(() => {
      if (network) phoneEvents.networkChanged.emit(network);
      return shown();
    })
    .not.toBeNull();
});

function Secret() {
  const [value, setValue] = useState('');
  return <Input placeholder="Password" value={value} onChangeText={setValue} secureTextEntry />;
}

test('a password is hidden from its first letter until the eye is pressed', async () => {
  renderInKit(<Secret />);
  const field = page.getByPlaceholder('Password');
  await userEvent.type(field, 'secret');
  await expect.element(field).toHaveValue('secret');
  await expect.element(field).toHaveAttribute('type', 'password');
  await userEvent.click(button('password'));
  await expect.element(field).not.toHaveAttribute('type', 'password');
  await userEvent.click(button('password'));
  await expect.element(field).toHaveAttribute('type', 'password');
});

describe('a slider', () => {
  const [onValueChange, onSlidingComplete] = [vi.fn(), vi.fn()];
  const slider = page.getByRole('slider', { name: 'Red' });
  beforeEach(async () => {
    vi.clearAllMocks();
    renderInKit(
      <BasicSlider
        style={{ width: 228 }}
        maximumValue={250}
        step={5}
        value={0}
        allowTouchTrack
        accessibilityLabel="Red"
        {...{ onValueChange, onSlidingComplete }}
      />,
    );
    await expect.element(slider).toBeVisible();
  });

  test('moves with the keyboard, a tap or a drag', async () => {
    (slider.element() as HTMLElement).focus();
    await userEvent.keyboard('{ArrowRight}');
    expect(onSlidingComplete).toHaveBeenLastCalledWith(5);
    await userEvent.click(slider);
    expect(onValueChange).toHaveBeenLastCalledWith(125);
    expect(onSlidingComplete).toHaveBeenLastCalledWith(125);
    await drag(slider.element(), 200);
    expect(onSlidingComplete).toHaveBeenLastCalledWith(250);
    expect(onValueChange.mock.calls.length).toBeGreaterThan(2);
    expect(onValueChange.mock.calls.every(([value]) => value % 5 === 0)).toBe(true);
  });

  test('follows a finger that moves sideways, not one that scrolls', async () => {
    const target = slider.element();
    const { left, top } = target.getBoundingClientRect();
    const finger = (type: string, x: number, y: number) => {
      const touch = new Touch({ identifier: 0, target, clientX: left + x, clientY: top + y });
      const touches = type === 'touchend' ? [] : [touch];
      target.dispatchEvent(
        new TouchEvent(type, { bubbles: true, cancelable: true, touches, changedTouches: [touch] }),
      );
    };
    await vi.waitFor(() => {
      finger('touchstart', 100, 20);
      finger('touchmove', 150, 25);
      finger('touchend', 150, 25);
      expect(onSlidingComplete).toHaveBeenCalled();
    });
    vi.clearAllMocks();
    finger('touchstart', 100, 20);
    finger('touchmove', 106, 40);
    target.dispatchEvent(new PointerEvent('pointercancel', { bubbles: true }));
    finger('touchmove', 150, 90);
    finger('touchend', 150, 90);
    expect([...onValueChange.mock.calls, ...onSlidingComplete.mock.calls]).toEqual([]);
  });
});

const Closer = () => <Button text="Choose" onPress={useDropdownToggle()} />;

test('a dropdown opens to the height of its content, which can close it again', async () => {
  renderInKit(
    <Dropdown header="Mode" expandedStateHeader="Select" animationDuration={0}>
      <View style={{ height: 120 }}>
        <Closer />
      </View>
    </Dropdown>,
  );
  await expect.element(button('Mode')).toHaveAttribute('aria-expanded', 'false');
  const body = document.querySelector('[inert]')!.parentElement!;
  const height = (points: number) =>
    vi.waitFor(() => expect(body.getBoundingClientRect().height).toBe(points));
  await height(0);
  await userEvent.click(button('Mode'));
  await height(120);
  await userEvent.click(button('Choose'));
  await height(0);
  await expect.element(button('Mode')).toBeVisible();
});

test('a swipe reveals the buttons of a row, and doesn’t press the row', async () => {
  const [onRow, onRemove] = [vi.fn(), vi.fn()];
  renderInKit(
    <Swipeout rightButtons={[{ onPress: onRemove, children: <Text>Remove</Text> }]}>
      <ListItem label="Lamp" onPress={onRow} />
    </Swipeout>,
  );
  const remove = page.getByText('Remove');
  await expect.element(button('Lamp')).toBeVisible();
  await drag(button('Lamp').element(), -60);
  await vi.waitFor(() => {
    const { left, width, top } = remove.element().getBoundingClientRect();
    expect(document.elementFromPoint(left + width / 2, top + 5)?.textContent).toBe('Remove');
  });
  await userEvent.click(remove);
  expect(onRemove).toHaveBeenCalledOnce();
  expect(onRow).not.toHaveBeenCalled();
});

test('a row returns and can be pressed if the window loses focus during a swipe', async () => {
  const onRow = vi.fn();
  renderInKit(
    <Swipeout rightButtons={[{ onPress: () => {}, children: <Text>Remove</Text> }]}>
      <ListItem label="Lamp" onPress={onRow} />
    </Swipeout>,
  );
  await expect.element(button('Lamp')).toBeVisible();
  const row = button('Lamp').element();
  const { left } = row.getBoundingClientRect();
  await drag(row, -60, 0, true);
  await expect.poll(() => row.getBoundingClientRect().left).toBe(left);
  await userEvent.click(button('Lamp'));
  expect(onRow).toHaveBeenCalledOnce();
});

test('a translucent card has the same colour behind all its rows', async () => {
  renderInKit(<RowCard rows={[{ label: 'About' }, { label: 'Help' }]} />, '4');
  await expect.element(page.getByText('Help')).toBeVisible();
  const filled = [...document.querySelectorAll('#root *')].filter((element) =>
    getComputedStyle(element).backgroundColor.startsWith('rgba(60, 62, 68'),
  );
  expect(filled).toHaveLength(1);
});

test.each([
  ['toast', <CustomToastInfo key="toast" text1="On top" />],
  [
    'sheet',
    <BottomSheet key="sheet" isVisible onClose={() => {}} label="Time">
      <Text>On top</Text>
    </BottomSheet>,
  ],
])('a %s is opaque, even in themes with translucent cards', async (_, cover) => {
  renderInKit(cover, '4');
  const text = page.getByText('On top');
  await expect.element(text).toBeVisible();
  const colors: string[] = [];
  for (let at: Element | null = text.element(); at; at = at.parentElement)
    colors.push(getComputedStyle(at).backgroundColor);
  const card = document.createElement('i').style;
  card.color = themes.find(({ id }) => id === '2')!.colors.card;
  expect(colors.find((color) => color !== 'rgba(0, 0, 0, 0)')).toBe(card.color);
});

test('a secret sequence of strokes is recognised, unless a pause is too long', async () => {
  const [onCatch, onAction] = [vi.fn(), vi.fn()];
  renderInKit(
    <Egg setps="rtd" {...{ onCatch, onAction }}>
      <View testID="drawing ground" style={{ width: 200, height: 200 }} />
    </Egg>,
  );
  const ground = page.getByTestId('drawing ground');
  await expect.element(ground).toBeVisible();
  const egg = ground.element();
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const strokes = [
    [-40, 5],
    [16, 3],
    [15, 0],
  ] as const;
  for (const [dx, dy] of strokes) await drag(egg, dx, dy);
  vi.advanceTimersByTime(2000);
  await drag(egg, 3, 40);
  expect(onCatch).not.toHaveBeenCalled();
  for (const [dx, dy] of [...strokes, [0, 40]] as const) await drag(egg, dx, dy);
  expect(onCatch).toHaveBeenCalledOnce();
  expect(onAction.mock.calls.join('')).toBe('LRTDLRTD');
  vi.useRealTimers();
});

test('a toast is an alert only while it is visible', async () => {
  const toast = (isVisible: boolean) => renderInKit(<CustomToastInfo text1="News" isVisible={isVisible} />);
  toast(true);
  await expect.element(page.getByRole('alert')).toBeVisible();
  toast(false);
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
});
