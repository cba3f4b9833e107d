import { TextInput } from 'react-native';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { onBackKey } from './backKey';
import { PhoneScreen } from './PhoneScreen';
import { drawPage } from './testing/drawPage';

// Escape and the browser's Back button stand in for the back key of a phone. A handler returns whether it did anything.

const leaveScreen = vi.fn(() => true);

beforeEach(() => {
  leaveScreen.mockClear();
  drawPage(
    <PhoneScreen>
      <TextInput aria-label="Name" />
    </PhoneScreen>,
  );
  onTestFinished(onBackKey(leaveScreen));
});

test('in a text field, the first Escape only leaves the field', async () => {
  await userEvent.click(page.getByLabelText('Name'));

  await userEvent.keyboard('{Escape}');
  expect(leaveScreen).not.toHaveBeenCalled();

  await userEvent.keyboard('{Escape}');
  expect(leaveScreen).toHaveBeenCalledOnce();
});

test('the back key closes a sheet first, and leaves the screen only if no sheet is open', async () => {
  const closeSheet = vi.fn(() => true);
  onTestFinished(onBackKey(closeSheet)); // the newest handler is called first
  await userEvent.keyboard('{Escape}');
  expect(closeSheet).toHaveBeenCalledOnce();
  expect(leaveScreen).not.toHaveBeenCalled();

  closeSheet.mockReturnValue(false); // there is no sheet to close any more
  await userEvent.keyboard('{Escape}');
  expect(closeSheet).toHaveBeenCalledTimes(2);
  expect(leaveScreen).toHaveBeenCalledOnce();
});

test('the browser’s Back button goes back in the app', async () => {
  await userEvent.click(page.getByLabelText('Name'));

  history.back();

  await vi.waitFor(() => expect(leaveScreen).toHaveBeenCalledOnce());
});

test('the Back button works repeatedly in Firefox, which skips entries that the app has added', async () => {
  await userEvent.click(page.getByLabelText('Name'));
  // The app counts the entries that it has added to the browser's history.
  const goBackAsInFirefox = () => history.go(-history.state.phoneTrail);

  for (const times of [1, 2, 3]) {
    goBackAsInFirefox();
    await vi.waitFor(() => expect(leaveScreen).toHaveBeenCalledTimes(times));
    await vi.waitFor(() => expect(history.state).not.toBeNull()); // the app has added its entries again
  }
});
