import { useState } from 'react';
import {
  Alert,
  FlatList,
  Modal,
  PanResponder,
  Pressable,
  RefreshControl,
  Text,
  TextInput,
  View,
} from 'react-native';
import { afterEach, describe, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { onBackKey } from './backKey';
import { showDialog, useDialogs } from './dialogs';
import { PhoneScreen } from './PhoneScreen';
import { phoneEvents, phoneLink } from './phoneLink';
import { drawPage, redraw } from './testing/drawPage';
import { freezeTouchTime, tap, touch } from './testing/touch';

afterEach(() => {
  useDialogs.setState({ dialogs: [] });
  phoneLink.reset();
});

describe('dialogs', () => {
  test('open one at a time, and Escape only closes those that can be cancelled', async () => {
    const answers: string[] = [];
    const answer = (text: string) => ({ text, onPress: () => answers.push(text) });
    drawPage(
      <PhoneScreen>
        <TextInput aria-label="name" />
      </PhoneScreen>,
    );
    await userEvent.click(page.getByLabelText('name'));
    const back = vi.fn(() => true);
    onBackKey(back);
    Alert.alert('First', 'Something happened');
    showDialog('Second', undefined, [{ ...answer('No'), style: 'cancel' }, answer('Yes')]);
    showDialog('Third', undefined, [answer('Keep'), { ...answer('Delete'), style: 'destructive' }]);

    const first = page.getByRole('alertdialog', { name: 'First' });
    await expect.element(first).toHaveAccessibleDescription('Something happened');
    for (let i = 0; i < 3; i++) await userEvent.keyboard('{Escape}');
    history.pushState({ phoneTrail: 1 }, '');
    history.back();
    await new Promise((resolve) => setTimeout(resolve, 50));
    await expect.element(first).toBeVisible();

    await userEvent.keyboard('{Enter}');
    await expect.element(page.getByRole('alertdialog', { name: 'Second' })).toBeVisible();
    await userEvent.keyboard('{Escape}');
    await expect.element(page.getByRole('alertdialog', { name: 'Third' })).toBeVisible();
    await userEvent.keyboard('{Enter}');
    await vi.waitFor(() => expect(document.querySelector('dialog')).toBeNull());
    expect(answers).toEqual(['No', 'Keep']);
    expect(back).not.toHaveBeenCalled();
    await expect.element(page.getByLabelText('name')).toHaveFocus();
  });

  test('close on a tap outside only if they can be cancelled', async () => {
    const answers: string[] = [];
    const answer = (text: string) => ({ text, onPress: () => answers.push(text) });
    drawPage(<PhoneScreen>{null}</PhoneScreen>);
    showDialog('', 'Sure?', [{ ...answer('No'), style: 'cancel' }, answer('Yes')]);
    showDialog('Done', undefined, [answer('OK')]);
    const tap = async (name: string, x: number, y: number) => {
      const dialog = page.getByRole('alertdialog', { name });
      await expect.element(dialog).toBeVisible();
      await userEvent.click(dialog, { position: { x, y }, force: true });
    };
    await tap('Sure?', 5, 5);
    expect(answers).toEqual([]);
    await tap('Sure?', 20, -40);
    await tap('Done', 20, -40);
    expect(answers).toEqual(['No']);
    await expect.element(page.getByRole('alertdialog', { name: 'Done' })).toBeVisible();
  });

  test('can be answered over an open sheet', async () => {
    const press = vi.fn();
    const closeSheet = vi.fn();
    drawPage(
      <PhoneScreen>
        <Modal visible transparent onRequestClose={closeSheet}>
          <TextInput aria-label="in the sheet" />
        </Modal>
      </PhoneScreen>,
    );
    await userEvent.click(page.getByLabelText('in the sheet'));
    showDialog('Sure?', undefined, [{ text: 'Yes', onPress: press }]);
    await expect.element(page.getByRole('button', { name: 'Yes' })).toHaveFocus();
    await userEvent.keyboard('{Escape}');
    await userEvent.click(page.getByRole('button', { name: 'Yes' }));
    expect(press).toHaveBeenCalledOnce();
    expect(closeSheet).not.toHaveBeenCalled();
  });
});

const openers = { no: vi.fn(), leaveSheet: vi.fn(), add: vi.fn() };

function Openers() {
  const [isOpen, setIsOpen] = useState(false);
  const { no, leaveSheet, add } = openers;
  const ask = () => showDialog('Sure?', undefined, [{ text: 'No', style: 'cancel', onPress: no }]);
  return (
    <PhoneScreen>
      <Text onPress={ask}>Remove</Text>
      <Text onPress={() => setIsOpen(true)}>Choose</Text>
      <Modal visible={isOpen} transparent>
        <View onStartShouldSetResponder={() => true} onResponderRelease={leaveSheet} style={{ flex: 1 }} />
        <Text onPress={add}>Add</Text>
      </Modal>
    </PhoneScreen>
  );
}

test('a double click presses nothing that its first click has opened, and counts as two presses elsewhere', async () => {
  drawPage(<Openers />);
  await userEvent.dblClick(page.getByText('Remove'));
  expect(openers.no).not.toHaveBeenCalled();
  await userEvent.click(page.getByRole('button', { name: 'No' }));
  await userEvent.tripleClick(page.getByText('Remove')); // the third click counts, and cancels the dialog from outside
  expect(openers.no).toHaveBeenCalledTimes(2);
  await userEvent.dblClick(page.getByText('Choose'));
  expect(openers.leaveSheet).not.toHaveBeenCalled();
  await userEvent.dblClick(page.getByText('Add'));
  expect(openers.add).toHaveBeenCalledTimes(2);
});

const report = vi.fn();

function Pages() {
  const [isOpen, setIsOpen] = useState(false);
  return (
    <PhoneScreen>
      {isOpen ? (
        <View
          focusable
          onStartShouldSetResponder={() => true}
          onResponderGrant={() => report('it is touched')}
          onPointerCancel={() => report('the browser scrolls')}
          style={{ height: 200 }}
        />
      ) : (
        <Pressable onPress={() => setIsOpen(true)} style={{ height: 200 }} />
      )}
    </PhoneScreen>
  );
}

const drag = async () => {
  await touch('touchStart', 50, 50);
  for (const x of [60, 80, 110]) await touch('touchMove', x, 50);
  await touch('touchEnd');
};
test.each([
  ['a second quick tap hits nothing', () => tap(50, 50), []],
  ['a sliding finger is reported before the browser scrolls', drag, ['it is touched', 'the browser scrolls']],
])('%s on the page that a tap has opened', async (_, goOn, events) => {
  report.mockClear();
  drawPage(<Pages />);
  freezeTouchTime();
  await tap(50, 50);
  await goOn();
  expect(report.mock.calls.flat()).toEqual(events);
});

test('dragging the mouse selects text in a field, and scrolls nothing elsewhere', async () => {
  drawPage(
    <PhoneScreen>
      <TextInput aria-label="name" />
    </PhoneScreen>,
  );
  const held = { pointerType: 'mouse', buttons: 1, bubbles: true, cancelable: true };
  const isLeftToBrowser = () => document.body.dispatchEvent(new PointerEvent('pointermove', held));
  expect(isLeftToBrowser()).toBe(false);
  await userEvent.click(page.getByLabelText('name'));
  expect(isLeftToBrowser()).toBe(true);
});

test('Escape first leaves the text field, then goes back once', async () => {
  drawPage(
    <PhoneScreen>
      <TextInput aria-label="name" />
    </PhoneScreen>,
  );
  await userEvent.click(page.getByLabelText('name'));
  const older = vi.fn(() => true);
  const newer = vi.fn(() => false);
  const stops = [onBackKey(older), onBackKey(newer)];
  await userEvent.keyboard('{Escape}');
  expect(older).not.toHaveBeenCalled();
  await userEvent.keyboard('{Escape}');
  expect([newer.mock.calls.length, older.mock.calls.length]).toEqual([1, 1]);
  history.back();
  await vi.waitFor(() => expect(older).toHaveBeenCalledTimes(2));
  // In Firefox, each use of the Back button skips all history entries that the app has added.
  for (const times of [3, 4]) {
    history.go(-history.state.phoneTrail);
    await vi.waitFor(() => expect(older).toHaveBeenCalledTimes(times));
    await vi.waitFor(() => expect(history.state).not.toBeNull());
  }
  for (const stop of stops) stop();
});

test('focusing an element that is still sliding in does not scroll the screen', () => {
  drawPage(
    <PhoneScreen>
      <Pressable testID="sliding" style={{ height: 40, transform: [{ translateY: 900 }] }} />
    </PhoneScreen>,
  );
  const button = page.getByTestId('sliding').element() as HTMLElement;
  button.focus();
  expect(button.getBoundingClientRect().top).toBe(900);
});

test('shows a notice when the phone is disconnected or taken over', async () => {
  drawPage(<PhoneScreen texts={{ lost: 'Telefon weg' }}>{null}</PhoneScreen>);
  phoneLink.markLost();
  await expect.element(page.getByText('Telefon weg')).toBeVisible();
  phoneEvents.takenOver.emit();
  await expect.element(page.getByRole('button', { name: 'Use it here' })).toHaveFocus();
});

const mouse = (type: string, y: number, x = 50) =>
  new MouseEvent(type, { bubbles: true, cancelable: true, buttons: 1, clientX: x, clientY: y });

test('a list renders all its rows after a swipe over an element that was rendered again during the swipe', async () => {
  const draw = (rows: number[]) => (
    <PhoneScreen>
      <View
        testID="pager"
        style={{ height: 40 }}
        {...PanResponder.create({ onStartShouldSetPanResponder: () => true }).panHandlers}
      />
      <FlatList data={rows} renderItem={({ item }) => <Text>Row {item}</Text>} />
    </PhoneScreen>
  );
  drawPage(draw([]));
  const pager = page.getByTestId('pager').element();
  pager.dispatchEvent(mouse('mousedown', 20));
  redraw(draw(Array.from({ length: 40 }, (_, row) => row)));
  pager.dispatchEvent(mouse('mouseup', 20));
  await expect.element(page.getByText('Row 39')).toBeInTheDocument();
});

describe('pull to refresh', () => {
  const touch = (type: string, y: number, x = 50) => {
    const target = document.body;
    const touches = type === 'touchend' ? [] : [new Touch({ identifier: 1, target, clientX: x, clientY: y })];
    return new TouchEvent(type, { bubbles: true, cancelable: true, touches });
  };
  const byMouse = { begin: 'mousedown', move: 'mousemove', end: 'mouseup', event: mouse };
  const byFinger = { begin: 'touchstart', move: 'touchmove', end: 'touchend', event: touch };

  test.each([
    ['works with the mouse', byMouse, { to: 200 }, 1],
    ['works with a finger', byFinger, { to: 200 }, 1],
    ['ignores short pulls', byFinger, { to: 60 }, 0],
    ['ignores sideways swipes', byFinger, { to: 200, x: 400 }, 0],
    ['ignores pulls further down in the list', byFinger, { to: 200, scrolled: 30 }, 0],
  ])('%s', async (_name, { begin, move, end, event }, { to, x = 50, scrolled = 0 }: Pull, times) => {
    const refresh = vi.fn();
    const press = vi.fn();
    drawPage(
      <PhoneScreen>
        <FlatList
          testID="list"
          data={Array.from({ length: 100 }, (_, i) => i)}
          renderItem={({ item }) => <Text onPress={press}>Row {item}</Text>}
          refreshControl={<RefreshControl refreshing={false} onRefresh={refresh} />}
        />
      </PhoneScreen>,
    );
    await expect.element(page.getByText('Row 1', { exact: true })).toBeVisible();
    const list = page.getByTestId('list').element();
    await vi.waitFor(() => {
      list.scrollTop = scrolled;
      expect(list.scrollTop, 'more rows have to be rendered first').toBe(scrolled);
    });
    const row = page.getByText('Row 1', { exact: true }).element();
    row.dispatchEvent(event(begin, 20));
    for (let step = 1; step <= 10; step++)
      row.dispatchEvent(event(move, 20 + ((to - 20) * step) / 10, 50 + ((x - 50) * step) / 10));
    row.dispatchEvent(event(end, to, x));
    if (times) row.dispatchEvent(mouse('click', to, x));
    expect(refresh).toHaveBeenCalledTimes(times);
    expect(press).not.toHaveBeenCalled();
  });

  test('releases the element that was pressed', async () => {
    const [pressIn, pressOut] = [vi.fn(), vi.fn()];
    drawPage(
      <FlatList
        data={['Row']}
        renderItem={({ item }) => (
          <Pressable onPressIn={pressIn} onPressOut={pressOut}>
            <Text>{item}</Text>
          </Pressable>
        )}
        refreshControl={<RefreshControl refreshing={false} />}
      />,
    );
    await expect.element(page.getByText('Row')).toBeVisible();
    const row = page.getByText('Row').element();
    row.dispatchEvent(mouse('mousedown', 20));
    await vi.waitFor(() => expect(pressIn).toHaveBeenCalled());
    row.dispatchEvent(mouse('mousemove', 40));
    await vi.waitFor(() => expect(pressOut).toHaveBeenCalled());
    row.dispatchEvent(mouse('mouseup', 40));
  });
});

interface Pull {
  to: number;
  x?: number;
  scrolled?: number;
}
