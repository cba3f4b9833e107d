import { TextInput } from 'react-native';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { onBackKey } from './backKey';
import { PhoneScreen } from './PhoneScreen';
import { drawPage } from './testing/drawPage';

// In a browser, Escape and the Back button stand in for the back key of a phone.

const leaveScreen = vi.fn(() => true); // handlers return whether they did anything

beforeEach(() => {
  leaveScreen.mockClear();
  drawPage(
    <PhoneScreen>
      <TextInput aria-label="Name" />
    </PhoneScreen>,
  );
  handleBackKey(leaveScreen);
});

test('in a text field, the first Escape only leaves the field', async () => {
  await userEvent.click(page.getByLabelText('Name'));

  await userEvent.keyboard('{Escape}');
  expect(leaveScreen).not.toHaveBeenCalled();

  await userEvent.keyboard('{Escape}');
  expect(leaveScreen).toHaveBeenCalledOnce();
});

test('only the newest handler is called if it did something', async () => {
  const closeSheet = vi.fn(() => true);
  handleBackKey(closeSheet);

  await userEvent.keyboard('{Escape}');

  expect(closeSheet).toHaveBeenCalledOnce();
  expect(leaveScreen).not.toHaveBeenCalled();
});

test('an older handler is called if the newest one did nothing', async () => {
  const closeSheet = vi.fn(() => false); // no sheet is open
  handleBackKey(closeSheet);

  await userEvent.keyboard('{Escape}');

  expect(closeSheet).toHaveBeenCalledOnce();
  expect(leaveScreen).toHaveBeenCalledOnce();
});

test('the browser’s Back button goes back in the app', async () => {
  await touchPage();

  history.back();

  await vi.waitFor(() => expect(leaveScreen).toHaveBeenCalledOnce());
});

// The app adds entries to the browser's history, so that Back doesn't leave the page. Firefox skips all of them at once.
test('the Back button works several times in a row in Firefox', async () => {
  await touchPage();
  const goBackAsInFirefox = () => {
    const addedEntries = history.state.phoneTrail;
    history.go(-addedEntries);
  };

  for (const times of [1, 2, 3]) {
    goBackAsInFirefox();
    await vi.waitFor(() => expect(leaveScreen).toHaveBeenCalledTimes(times));
    await vi.waitFor(() => expect(history.state).not.toBeNull()); // the app has added its entries again
  }
});

/** Adds a handler for the back key until the test ends. */
function handleBackKey(handler: () => boolean) {
  const removeHandler = onBackKey(handler);
  onTestFinished(removeHandler);
}

/** Browsers notify a page of the Back button only after the user has touched the page. */
const touchPage = () => userEvent.click(document.body);
