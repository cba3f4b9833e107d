import { Modal, Text, View } from 'react-native';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { showDialog, useDialogs } from './dialogs';
import { PhoneScreen } from './PhoneScreen';
import { drawPage } from './testing/drawPage';
import { RevealOnPress } from './testing/RevealOnPress';

// If the first click of a double click opens something, the second one must not press a button in it by accident. So a quick
// click is ignored if the click before it has opened what it hits.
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
    const answerNo = vi.fn();

    // The second click lands next to the open dialog. Usually, a click there cancels the dialog, which means "No".
    beforeEach(() => {
      answerNo.mockClear();
      const ask = () => showDialog('Sure?', undefined, [{ text: 'No', style: 'cancel', onPress: answerNo }]);
      drawPage(
        <PhoneScreen>
          <Text onPress={ask}>Remove</Text>
        </PhoneScreen>,
      );
    });

    test('doesn’t answer the dialog', async () => {
      await userEvent.dblClick(removeButton);
      expect(answerNo).not.toHaveBeenCalled();

      // The dialog is open, and reacts to a new click.
      await userEvent.click(page.getByRole('button', { name: 'No' }));
      expect(answerNo).toHaveBeenCalledOnce();
    });

    // Only the click right after the one that opened the dialog is ignored. So the third click counts, and cancels the dialog.
    test('lets a quick third click answer the dialog', async () => {
      await userEvent.tripleClick(removeButton);

      expect(answerNo).toHaveBeenCalledOnce();
    });
  });

  test('doesn’t press the sheet that its first click has opened', async () => {
    drawPage(
      <PhoneScreen>
        <RevealOnPress label="Choose">
          <Modal visible transparent>
            <Sheet onPress={press} />
          </Modal>
        </RevealOnPress>
      </PhoneScreen>,
    );

    await userEvent.dblClick(page.getByText('Choose'));
    expect(press).not.toHaveBeenCalled();

    // The sheet is open, and reacts to a new click.
    await userEvent.click(page.getByTestId('sheet'));
    expect(press).toHaveBeenCalledOnce();
  });
});

const Sheet = ({ onPress }: { onPress(): void }) => (
  <View
    testID="sheet"
    onStartShouldSetResponder={() => true} // reacts to presses
    onResponderRelease={onPress}
    style={{ flex: 1 }}
  />
);
