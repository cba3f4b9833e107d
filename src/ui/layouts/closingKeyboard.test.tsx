/*
 * Checks which presses take the focus away from a text field in a modal that dismisses the
 * keyboard on a tap. Both tests begin with the field focused by a click, and then press either the
 * field or the text beside it.
 */
import { Text } from 'react-native';
import { beforeEach, describe, expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { Input } from '../Input';
import { preDefinedScreenBehaviorCombinations } from './screenBehavior';
import { Modal } from './testing/Modal';
import { openScreen } from './testing/openScreen';

// A phone shows its keyboard while a text field has the focus.
describe('a text field with the focus', () => {
  const field = page.getByLabelText('Name');

  beforeEach(async () => {
    await openScreen(
      <Modal screenBehavior={preDefinedScreenBehaviorCombinations.inputWithKeyboardDismiss}>
        <Input label="Name" />
        <Text>Outside</Text>
      </Modal>,
    );
    await userEvent.click(field);
    // Without this check, the test for losing the focus could pass although the field never had
    // it.
    await expect.element(field).toHaveFocus();
  });

  it('keeps the focus when the user presses it again', async () => {
    await userEvent.click(field);

    await expect.element(field).toHaveFocus();
  });

  it('loses the focus when the user presses anything else, which closes the keyboard', async () => {
    await userEvent.click(page.getByText('Outside'));

    await expect.element(field).not.toHaveFocus();
  });
});
