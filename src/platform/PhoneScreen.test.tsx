import { FlatList, PanResponder, Pressable, Text, TextInput, View } from 'react-native';
import { afterEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { PhoneScreen } from './PhoneScreen';
import { phoneEvents, phoneLink } from './phoneLink';
import { drawPage, redraw } from './testing/drawPage';
import { mouseEvent } from './testing/mouseEvent';

/** `PhoneScreen` surrounds the whole app, and makes a browser's page behave like the screen of a phone. */

afterEach(() => phoneLink.reset());

test('a notice appears when the phone is disconnected', async () => {
  drawPage(<PhoneScreen texts={{ lost: 'No phone' }}>{null}</PhoneScreen>);

  phoneLink.markLost();

  await expect.element(page.getByText('No phone')).toBeVisible();
});

test('a button to take the phone back appears when another window is using it', async () => {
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

test('the screen doesn’t scroll to an element that gets the focus while it is still sliding in', () => {
  const belowScreen = 900;
  drawPage(
    <PhoneScreen>
      <Pressable testID="sliding" style={{ height: 40, transform: [{ translateY: belowScreen }] }} />
    </PhoneScreen>,
  );
  const button = page.getByTestId('sliding').element() as HTMLElement;

  button.focus();

  expect(button.getBoundingClientRect().top).toBe(belowScreen);
});

// A list waits with its further rows until no touch is in progress. If the touched element changes, React Native doesn't
// notice the end of the touch, and the list would wait forever.
test('a list renders all its rows, even if the page was drawn again during a swipe', async () => {
  const draw = (rows: number[]) => (
    <PhoneScreen>
      <SwipeArea />
      <FlatList data={rows} renderItem={({ item }) => <Text>Row {item}</Text>} />
    </PhoneScreen>
  );
  const fortyRows = Array.from({ length: 40 }, (_, row) => row);
  drawPage(draw([]));
  const area = page.getByTestId('swipe area').element();

  area.dispatchEvent(mouseEvent('mousedown'));
  redraw(draw(fortyRows));
  area.dispatchEvent(mouseEvent('mouseup'));

  await expect.element(page.getByText('Row 39')).toBeInTheDocument();
});

/** Drags the mouse, and returns whether the browser does what it usually does: select the text. */
function canSelectTextByDragging(): boolean {
  const drag = { pointerType: 'mouse', buttons: 1, bubbles: true, cancelable: true };
  return document.body.dispatchEvent(new PointerEvent('pointermove', drag));
}

/** Has new touch handlers each time it is drawn. */
const SwipeArea = () => (
  <View
    testID="swipe area"
    style={{ height: 40 }}
    {...PanResponder.create({ onStartShouldSetPanResponder: () => true }).panHandlers}
  />
);
