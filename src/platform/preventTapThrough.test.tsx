import { type ReactNode, useState } from 'react';
import { Modal, Pressable, Text, View } from 'react-native';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { cdp, page, userEvent } from 'vitest/browser';
import { showDialog, useDialogs } from './dialogs';
import { PhoneScreen } from './PhoneScreen';
import { drawPage } from './testing/drawPage';

// Some users double-click everything, and impatient ones tap twice. If the first press opens a page, a dialog or a sheet, the
// second one must not press anything in it.

test('a double click on an ordinary button presses it twice', async () => {
  const onPress = vi.fn();
  drawPage(
    <PhoneScreen>
      <Text onPress={onPress}>Add</Text>
    </PhoneScreen>,
  );

  await userEvent.dblClick(page.getByText('Add'));

  expect(onPress).toHaveBeenCalledTimes(2);
});

// A click next to a dialog cancels it. The second click of these tests lands there.
describe('on a button that opens a dialog', () => {
  const removeButton = page.getByText('Remove');
  const onCancel = vi.fn();

  beforeEach(() => {
    onCancel.mockClear();
    const cancelButton = { text: 'Cancel', style: 'cancel', onPress: onCancel } as const;
    drawPage(
      <PhoneScreen>
        <Text onPress={() => showDialog('Sure?', undefined, [cancelButton])}>Remove</Text>
      </PhoneScreen>,
    );
  });
  afterEach(() => useDialogs.setState({ dialogs: [] }));

  test('a double click doesn’t cancel the dialog', async () => {
    await userEvent.dblClick(removeButton);
    expect(onCancel).not.toHaveBeenCalled();

    // The dialog is open, and reacts to a new click.
    await userEvent.click(page.getByRole('button', { name: 'Cancel' }));
    expect(onCancel).toHaveBeenCalledOnce();
  });

  test('a quick third click cancels the dialog', async () => {
    await userEvent.tripleClick(removeButton);

    expect(onCancel).toHaveBeenCalledOnce();
  });
});

test('a double click doesn’t press the sheet that it opens', async () => {
  const onPress = vi.fn();
  drawPage(
    <PhoneScreen>
      <OpenButton>
        <Modal visible transparent>
          <View
            testID="sheet"
            onStartShouldSetResponder={() => true} // reacts to presses
            onResponderRelease={onPress}
            style={{ flex: 1 }}
          />
        </Modal>
      </OpenButton>
    </PhoneScreen>,
  );

  await userEvent.dblClick(page.getByText('Open'));
  expect(onPress).not.toHaveBeenCalled();

  // The sheet is open, and reacts to a new click.
  await userEvent.click(page.getByTestId('sheet'));
  expect(onPress).toHaveBeenCalledOnce();
});

describe('just after a tap has opened a page', () => {
  const report = vi.fn();
  /** The time of all touches in a test, in seconds. It is the same, so that they are quick even on a busy machine. */
  let timestamp: number;

  beforeEach(async () => {
    report.mockClear();
    drawPage(
      <PhoneScreen>
        <OpenButton>
          <View
            focusable
            onStartShouldSetResponder={() => true} // reacts to touches
            onResponderGrant={() => report('the page is touched')}
            onPointerCancel={() => report('the browser scrolls')} // scrolling cancels the pointer
            style={{ height: 200 }}
          />
        </OpenButton>
      </PhoneScreen>,
    );
    timestamp = Date.now() / 1000;
    await tap(); // opens the page
  });

  test('a second quick tap is ignored', async () => {
    await tap();

    expect(report).not.toHaveBeenCalled();
  });

  // While the finger slides, the user already sees the page, and wants to scroll it.
  test('a second quick touch reaches the page if the finger slides', async () => {
    await slideFinger({ from: 50, to: [60, 80, 110] });

    expect(report.mock.calls).toEqual([['the page is touched'], ['the browser scrolls']]);
  });

  /** Moves a real finger over the page, and lifts it at the end. Positions are distances from the left, in pixels. */
  async function slideFinger({ from, to }: { from: number; to: number[] }) {
    const frame = window.frameElement!.getBoundingClientRect();
    const at = (x: number) => ({ touchPoints: [{ x: frame.x + x, y: frame.y + 50 }], timestamp });
    await cdp().send('Input.dispatchTouchEvent', { type: 'touchStart', ...at(from) });
    for (const x of to) await cdp().send('Input.dispatchTouchEvent', { type: 'touchMove', ...at(x) });
    await cdp().send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [], timestamp });
  }

  /** Taps the page, and waits for the click that the browser creates. */
  async function tap() {
    const clicked = new Promise((resolve) =>
      window.addEventListener('click', resolve, { capture: true, once: true }),
    );
    await slideFinger({ from: 50, to: [57] }); // fingers slip by some pixels
    await clicked;
  }
});

/** A button, 200 pixels high, that is replaced by its children when it is pressed. */
function OpenButton({ children }: { children: ReactNode }) {
  const [isOpen, setIsOpen] = useState(false);
  if (isOpen) return children;
  return (
    <Pressable onPress={() => setIsOpen(true)} style={{ height: 200 }}>
      <Text>Open</Text>
    </Pressable>
  );
}
