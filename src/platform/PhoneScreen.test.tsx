import { FlatList, PanResponder, Pressable, Text, TextInput, View } from 'react-native';
import { afterEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { PhoneScreen } from './PhoneScreen';
import { phoneEvents, phoneLink } from './phoneLink';
import { drawPage, redraw } from './testing/drawPage';
import { mouseEvent } from './testing/mouseEvent';

afterEach(() => phoneLink.reset());

test('a notice appears when the phone is disconnected', async () => {
  drawPage(<PhoneScreen texts={{ lost: 'Telefon weg' }}>{null}</PhoneScreen>);

  phoneLink.markLost();

  await expect.element(page.getByText('Telefon weg')).toBeVisible();
});

test('a button to take the phone back appears when another window is using it', async () => {
  drawPage(<PhoneScreen>{null}</PhoneScreen>);

  phoneEvents.takenOver.emit();

  await expect.element(page.getByRole('button', { name: 'Use it here' })).toHaveFocus();
});

test('dragging the mouse selects text in a text field, and does nothing elsewhere', async () => {
  drawPage(
    <PhoneScreen>
      <TextInput aria-label="Name" />
    </PhoneScreen>,
  );
  const drag = { pointerType: 'mouse', buttons: 1, bubbles: true, cancelable: true };
  const isLeftToBrowser = () => document.body.dispatchEvent(new PointerEvent('pointermove', drag));
  expect(isLeftToBrowser()).toBe(false);

  await userEvent.click(page.getByLabelText('Name'));

  expect(isLeftToBrowser()).toBe(true);
});

test('focusing an element that is still sliding in does not scroll the screen', () => {
  drawPage(
    <PhoneScreen>
      <Pressable testID="sliding" style={{ height: 40, transform: [{ translateY: 900 }] }} />
    </PhoneScreen>,
  );
  const button = page.getByTestId('sliding').element() as HTMLElement;

  button.focus();

  expect(button.getBoundingClientRect().top).toBe(900);
});

test('a list renders all its rows after a swipe over an element that was rendered again during the swipe', async () => {
  const draw = (rows: number[]) => (
    <PhoneScreen>
      <View
        testID="pager"
        style={{ height: 40 }}
        {...PanResponder.create({ onStartShouldSetPanResponder: () => true }).panHandlers}
      />
      <FlatList data={rows} renderItem={({ item }) => <Text>Row {item}</Text>} />
    </PhoneScreen>
  );
  drawPage(draw([]));
  const pager = page.getByTestId('pager').element();

  pager.dispatchEvent(mouseEvent('mousedown'));
  redraw(draw(Array.from({ length: 40 }, (_, row) => row)));
  pager.dispatchEvent(mouseEvent('mouseup'));

  await expect.element(page.getByText('Row 39')).toBeInTheDocument();
});
