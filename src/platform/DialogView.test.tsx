import { Alert, Modal, TextInput } from 'react-native';
import { afterEach, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { type Locator, page, userEvent } from 'vitest/browser';
import { onBackKey } from './backKey';
import { type DialogButton, showDialog, useDialogs } from './dialogs';
import { PhoneScreen } from './PhoneScreen';
import { drawPage } from './testing/drawPage';

/** Called with the text of each button that is pressed. */
const press = vi.fn();
const button = (text: string, style?: DialogButton['style']): DialogButton => ({
  text,
  style,
  onPress: () => press(text),
});
const dialog = (name: string) => page.getByRole('alertdialog', { name });

/** Taps the page 40 pixels above a dialog. */
const tapAbove = (target: Locator) => userEvent.click(target, { position: { x: 20, y: -40 }, force: true });

beforeEach(() => {
  press.mockClear();
  drawPage(
    <PhoneScreen>
      <TextInput aria-label="Name" />
    </PhoneScreen>,
  );
});
afterEach(() => useDialogs.setState({ dialogs: [] }));

test('dialogs open one at a time', async () => {
  Alert.alert('First', 'Something happened'); // opens the same dialogs as `showDialog`
  showDialog('Second');
  await expect.element(dialog('First')).toHaveAccessibleDescription('Something happened');
  await expect.element(dialog('Second')).not.toBeInTheDocument();

  await userEvent.click(page.getByRole('button', { name: 'OK' }));

  await expect.element(dialog('Second')).toBeVisible();
  await expect.element(dialog('First')).not.toBeInTheDocument();
});

test('Enter presses the harmless button, not the one that deletes something', async () => {
  showDialog('Delete the room?', undefined, [button('Keep'), button('Delete', 'destructive')]);
  await expect.element(dialog('Delete the room?')).toBeVisible();

  await userEvent.keyboard('{Enter}');

  expect(press.mock.calls).toEqual([['Keep']]);
});

test('after the last of several dialogs, the focus returns to where it was', async () => {
  await userEvent.click(page.getByLabelText('Name'));
  showDialog('First', undefined, [button('First OK')]);
  showDialog('Second', undefined, [button('Second OK')]);
  await expect.element(page.getByRole('button', { name: 'First OK' })).toHaveFocus();

  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('button', { name: 'Second OK' })).toHaveFocus();
  await userEvent.keyboard('{Enter}');

  await expect.element(page.getByLabelText('Name')).toHaveFocus();
});

test('screen readers read the message as the name of a dialog without a title', async () => {
  showDialog('', 'Sure?', [button('OK')]);

  await expect.element(dialog('Sure?')).toBeVisible();
});

describe('a dialog with a cancel button', () => {
  beforeEach(async () => {
    showDialog('Sure?', undefined, [button('No', 'cancel'), button('Yes')]);
    await expect.element(dialog('Sure?')).toBeVisible();
  });

  test('is cancelled by Escape', async () => {
    await userEvent.keyboard('{Escape}');

    expect(press.mock.calls).toEqual([['No']]);
    await expect.element(dialog('Sure?')).not.toBeInTheDocument();
  });

  test('is cancelled by a tap outside', async () => {
    await tapAbove(dialog('Sure?'));

    expect(press.mock.calls).toEqual([['No']]);
  });

  test('stays open after a tap inside', async () => {
    await userEvent.click(dialog('Sure?'), { position: { x: 5, y: 5 }, force: true });

    expect(press).not.toHaveBeenCalled();
    await expect.element(dialog('Sure?')).toBeVisible();
  });
});

describe('a dialog without a cancel button', () => {
  /** What the Back key does on the screen below the dialog. */
  const goBackInApp = vi.fn(() => true);

  beforeEach(async () => {
    goBackInApp.mockClear();
    const stopListening = onBackKey(goBackInApp);
    onTestFinished(stopListening);
    showDialog('Done', undefined, [button('OK')]);
    await expect.element(dialog('Done')).toBeVisible();
  });

  /** Expects that nothing has happened yet, and that the dialog can still be answered. */
  async function expectStillOpen(): Promise<void> {
    expect(press).not.toHaveBeenCalled();
    await expect.element(dialog('Done')).toBeVisible();
    await userEvent.click(page.getByRole('button', { name: 'OK' }));
    expect(press.mock.calls).toEqual([['OK']]);
    expect(goBackInApp).not.toHaveBeenCalled();
  }

  test('stays open after a tap outside', async () => {
    await tapAbove(dialog('Done'));

    await expectStillOpen();
  });

  test('stays open however often Escape is pressed', async () => {
    // Browsers close a dialog themselves if Escape is pressed twice.
    for (let i = 0; i < 3; i++) await userEvent.keyboard('{Escape}');

    await expectStillOpen();
  });

  test('stays open after the browser’s Back button', async () => {
    await letPageHandleBackButton();
    const wentBack = new Promise((resolve) => window.addEventListener('popstate', resolve, { once: true }));

    history.back();
    await wentBack;

    await expectStillOpen();
  });

  /** Presses a key, because the browser's Back button leaves a page that hasn't received a key or touch yet. */
  async function letPageHandleBackButton(): Promise<void> {
    await userEvent.keyboard('{Shift}');
  }
});

test('while a dialog is open over a sheet, Escape doesn’t close the sheet', async () => {
  const closeSheet = vi.fn();
  drawPage(
    <PhoneScreen>
      <Modal visible transparent onRequestClose={closeSheet}>
        <TextInput aria-label="In the sheet" />
      </Modal>
    </PhoneScreen>,
  );
  await userEvent.click(page.getByLabelText('In the sheet'));
  showDialog('Sure?', undefined, [button('Yes')]);
  await expect.element(page.getByRole('button', { name: 'Yes' })).toHaveFocus();

  await userEvent.keyboard('{Escape}');

  expect(closeSheet).not.toHaveBeenCalled();
  // The dialog is still there, because it has no cancel button. It can be answered.
  await userEvent.click(page.getByRole('button', { name: 'Yes' }));
  expect(press).toHaveBeenCalledOnce();
  expect(closeSheet).not.toHaveBeenCalled();
});
