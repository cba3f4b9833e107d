import { Modal, Text, View } from 'react-native';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { showDialog, useDialogs } from './dialogs';
import { PhoneScreen } from './PhoneScreen';
import { drawPage } from './testing/drawPage';
import { RevealOnPress } from './testing/RevealOnPress';

// Some users double-click everything. If their first click opens a dialog or a sheet, their second click must not press
// anything in it.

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
      <RevealOnPress label="Choose">
        <Modal visible transparent>
          <Sheet onPress={onPress} />
        </Modal>
      </RevealOnPress>
    </PhoneScreen>,
  );

  await userEvent.dblClick(page.getByText('Choose'));
  expect(onPress).not.toHaveBeenCalled();

  // The sheet is open, and reacts to a new click.
  await userEvent.click(page.getByTestId('sheet'));
  expect(onPress).toHaveBeenCalledOnce();
});

const Sheet = ({ onPress }: { onPress(): void }) => (
  <View
    testID="sheet"
    onStartShouldSetResponder={() => true} // reacts to presses
    onResponderRelease={onPress}
    style={{ flex: 1 }}
  />
);
