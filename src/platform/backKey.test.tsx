import { TextInput } from 'react-native';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { onBackKey } from './backKey';
import { PhoneScreen } from './PhoneScreen';
import { drawPage } from './testing/drawPage';

/** Goes back from a screen. */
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

test('the newest handler is called first, and older ones only if it does nothing', async () => {
  const closeSheet = vi.fn(() => true);
  onTestFinished(onBackKey(closeSheet));
  await userEvent.keyboard('{Escape}');
  expect(closeSheet).toHaveBeenCalledOnce();
  expect(leaveScreen).not.toHaveBeenCalled();

  closeSheet.mockReturnValue(false); // the sheet is closed
  await userEvent.keyboard('{Escape}');
  expect(closeSheet).toHaveBeenCalledTimes(2);
  expect(leaveScreen).toHaveBeenCalledOnce();
});

test('the browser’s Back button goes back in the app', async () => {
  await userEvent.click(page.getByLabelText('Name'));

  history.back();

  await vi.waitFor(() => expect(leaveScreen).toHaveBeenCalledOnce());
});

test('Back also works repeatedly in Firefox, which skips all entries that the app has added', async () => {
  await userEvent.click(page.getByLabelText('Name'));

  for (const times of [1, 2, 3]) {
    history.go(-history.state.phoneTrail);
    await vi.waitFor(() => expect(leaveScreen).toHaveBeenCalledTimes(times));
    await vi.waitFor(() => expect(history.state).not.toBeNull());
  }
});
