import { Pressable, TextInput } from 'react-native';
import { afterEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { PhoneScreen } from './PhoneScreen';
import { phoneEvents, phoneLink } from './phoneLink';
import { drawPage } from './testing/drawPage';

// The app runs in a browser, and uses a simulated phone. `PhoneScreen` surrounds the whole app, and makes the browser's page
// behave like the screen of that phone.

afterEach(() => phoneLink.reset());

test('a notice appears when the phone is disconnected', async () => {
  drawPage(<PhoneScreen texts={{ lost: 'No phone' }}>{null}</PhoneScreen>);

  phoneLink.markLost();

  await expect.element(page.getByText('No phone')).toBeVisible();
});

test('a button to take the phone back gets the focus when another window is using the phone', async () => {
  drawPage(<PhoneScreen>{null}</PhoneScreen>);

  phoneEvents.takenOver.emit();

  await expect.element(page.getByRole('button', { name: 'Use it here' })).toHaveFocus();
});

test('dragging the mouse selects text only while a text field has the focus', async () => {
  drawPage(
    <PhoneScreen>
      <TextInput aria-label="Name" />
    </PhoneScreen>,
  );
  expect(canSelectTextByDragging()).toBe(false);

  await userEvent.click(page.getByLabelText('Name'));

  expect(canSelectTextByDragging()).toBe(true);
});

// Browsers scroll to an element that gets the focus. Here, that would shift the whole app.
test('focusing a button that is still sliding in doesn’t scroll the screen', () => {
  const belowScreen = window.innerHeight + 100; // where the button is at the start of its slide
  drawPage(
    <PhoneScreen>
      <Pressable testID="sliding" style={{ height: 40, transform: [{ translateY: belowScreen }] }} />
    </PhoneScreen>,
  );
  const button = page.getByTestId('sliding').element() as HTMLElement;

  button.focus();

  expect(button.getBoundingClientRect().top).toBe(belowScreen);
});

/** Drags the mouse. The browser then selects text, unless the app prevents it. */
function canSelectTextByDragging(): boolean {
  const options = { pointerType: 'mouse', buttons: 1, bubbles: true, cancelable: true };
  const drag = new PointerEvent('pointermove', options);
  document.body.dispatchEvent(drag);
  return !drag.defaultPrevented;
}
