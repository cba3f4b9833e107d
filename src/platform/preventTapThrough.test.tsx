import { type ReactNode, useState } from 'react';
import { Modal, Pressable, Text, View, type ViewProps } from 'react-native';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { showDialog, useDialogs } from './dialogs';
import { PhoneScreen } from './PhoneScreen';
import { drawPage } from './testing/drawPage';
import { freezeTouchTime, tap, touch } from './testing/touch';

// Without this protection, the second tap of an impatient user would hit whatever the first tap has opened. So the second
// tap only counts for elements that were already there at the first one.

describe('a double click', () => {
  const press = vi.fn();

  beforeEach(() => press.mockClear());
  afterEach(() => useDialogs.setState({ dialogs: [] }));

  test('counts as two presses on a button that stays where it is', async () => {
    drawPage(
      <PhoneScreen>
        <Text onPress={press}>Add</Text>
      </PhoneScreen>,
    );

    await userEvent.dblClick(page.getByText('Add'));

    expect(press).toHaveBeenCalledTimes(2);
  });

  describe('on a button that opens a dialog', () => {
    const removeButton = page.getByText('Remove');

    beforeEach(() => {
      // The second click lands next to the dialog. Without the protection, that would answer "No", too.
      const ask = () => showDialog('Sure?', undefined, [{ text: 'No', style: 'cancel', onPress: press }]);
      drawPage(
        <PhoneScreen>
          <Text onPress={ask}>Remove</Text>
        </PhoneScreen>,
      );
    });

    test('doesn’t answer the dialog', async () => {
      await userEvent.dblClick(removeButton);
      expect(press).not.toHaveBeenCalled();

      // The dialog is open, and reacts to a new click.
      await userEvent.click(page.getByRole('button', { name: 'No' }));
      expect(press).toHaveBeenCalledOnce();
    });

    // The third click only counts for what was there at the second one, and the dialog was already open by then.
    test('becomes an answer if a quick third click follows', async () => {
      await userEvent.tripleClick(removeButton);

      expect(press).toHaveBeenCalledOnce();
    });
  });

  test('doesn’t touch the sheet that its first click has opened', async () => {
    drawPage(
      <PhoneScreen>
        <Opener label="Choose">
          <Modal visible transparent>
            <TouchArea testID="sheet" onTouchEnd={press} style={{ flex: 1 }} />
          </Modal>
        </Opener>
      </PhoneScreen>,
    );

    await userEvent.dblClick(page.getByText('Choose'));
    expect(press).not.toHaveBeenCalled();

    // The sheet is open, and reacts to a new click.
    await userEvent.click(page.getByTestId('sheet'));
    expect(press).toHaveBeenCalledOnce();
  });
});

describe('on a page that a tap has just opened', () => {
  const report = vi.fn();

  beforeEach(async () => {
    report.mockClear();
    drawPage(
      <PhoneScreen>
        <Opener>
          <TouchArea
            focusable
            onTouchStart={() => report('the page is touched')}
            onPointerCancel={() => report('the browser scrolls')}
            style={{ height: 200 }}
          />
        </Opener>
      </PhoneScreen>,
    );
    freezeTouchTime(); // a busy machine would otherwise be too slow for a quick second tap
    await tap(50, 50);
  });

  test('a second quick tap is ignored', async () => {
    await tap(50, 50);

    expect(report).not.toHaveBeenCalled();
  });

  // A user who slides a finger can see the page by then.
  test('a second quick touch that slides still reaches the page, before the browser scrolls', async () => {
    await touch('touchStart', 50, 50);
    for (const x of [60, 80, 110]) await touch('touchMove', x, 50);
    await touch('touchEnd');

    expect(report.mock.calls).toEqual([['the page is touched'], ['the browser scrolls']]);
  });
});

/** A button that is replaced by the children when it is pressed. */
function Opener({ label, children }: { label?: string; children: ReactNode }) {
  const [isOpen, setIsOpen] = useState(false);
  if (isOpen) return children;
  return (
    <Pressable onPress={() => setIsOpen(true)} style={{ height: 200 }}>
      <Text>{label}</Text>
    </Pressable>
  );
}

interface TouchAreaProps extends ViewProps {
  onTouchStart?(): void;
  onTouchEnd?(): void;
}

/** An area that reacts to fingers and to the mouse. */
const TouchArea = ({ onTouchStart, onTouchEnd, ...props }: TouchAreaProps) => (
  <View
    {...props}
    onStartShouldSetResponder={() => true}
    onResponderGrant={onTouchStart}
    onResponderRelease={onTouchEnd}
  />
);
