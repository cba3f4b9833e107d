import { type ReactNode, useState } from 'react';
import { Modal, Pressable, Text, View } from 'react-native';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { showDialog, useDialogs } from './dialogs';
import { PhoneScreen } from './PhoneScreen';
import { drawPage } from './testing/drawPage';
import { freezeTouchTime, tap, touch } from './testing/touch';

describe('a double click', () => {
  const press = vi.fn();

  beforeEach(() => press.mockClear());
  afterEach(() => useDialogs.setState({ dialogs: [] }));

  test('counts as two presses on a button that was there before', async () => {
    drawPage(
      <PhoneScreen>
        <Text onPress={press}>Add</Text>
      </PhoneScreen>,
    );

    await userEvent.dblClick(page.getByText('Add'));

    expect(press).toHaveBeenCalledTimes(2);
  });

  test('doesn’t answer the dialog that its first click has opened, but a third click does', async () => {
    const ask = () => showDialog('Sure?', undefined, [{ text: 'No', style: 'cancel', onPress: press }]);
    drawPage(
      <PhoneScreen>
        <Text onPress={ask}>Remove</Text>
      </PhoneScreen>,
    );

    await userEvent.dblClick(page.getByText('Remove'));
    expect(press).not.toHaveBeenCalled();
    await userEvent.click(page.getByRole('button', { name: 'No' }));
    expect(press).toHaveBeenCalledTimes(1);

    // The third click is outside the dialog, and cancels it.
    await userEvent.tripleClick(page.getByText('Remove'));
    expect(press).toHaveBeenCalledTimes(2);
  });

  test('doesn’t touch the sheet that its first click has opened, but a third click does', async () => {
    drawPage(
      <PhoneScreen>
        <Opener label="Choose">
          <Modal visible transparent>
            <View
              testID="sheet"
              onStartShouldSetResponder={() => true}
              onResponderRelease={press}
              style={{ flex: 1 }}
            />
          </Modal>
        </Opener>
      </PhoneScreen>,
    );

    await userEvent.dblClick(page.getByText('Choose'));
    expect(press).not.toHaveBeenCalled();

    await userEvent.click(page.getByTestId('sheet'));
    expect(press).toHaveBeenCalledOnce();
  });
});

describe('on a page that a tap has opened', () => {
  const report = vi.fn();

  beforeEach(async () => {
    report.mockClear();
    drawPage(
      <PhoneScreen>
        <Opener>
          <View
            focusable
            onStartShouldSetResponder={() => true}
            onResponderGrant={() => report('the page is touched')}
            onPointerCancel={() => report('the browser scrolls')}
            style={{ height: 200 }}
          />
        </Opener>
      </PhoneScreen>,
    );
    freezeTouchTime();
    await tap(50, 50);
  });

  test('a second quick tap is ignored', async () => {
    await tap(50, 50);

    expect(report).not.toHaveBeenCalled();
  });

  test('a sliding finger touches the page before the browser scrolls', async () => {
    await touch('touchStart', 50, 50);
    for (const x of [60, 80, 110]) await touch('touchMove', x, 50);
    await touch('touchEnd');

    expect(report.mock.calls).toEqual([['the page is touched'], ['the browser scrolls']]);
  });
});

/** A button that shows the children in its place when it is pressed. */
function Opener({ label, children }: { label?: string; children: ReactNode }) {
  const [isOpen, setIsOpen] = useState(false);
  if (isOpen) return children;
  return (
    <Pressable onPress={() => setIsOpen(true)} style={{ height: 200 }}>
      <Text>{label}</Text>
    </Pressable>
  );
}
