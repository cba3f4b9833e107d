import { FlatList, Pressable, RefreshControl, Text } from 'react-native';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { PhoneScreen } from './PhoneScreen';
import { drawPage } from './testing/drawPage';

const MOUSE = { press: 'mousedown', move: 'mousemove', release: 'mouseup' };
const FINGER = { press: 'touchstart', move: 'touchmove', release: 'touchend' };

describe('a long list', () => {
  const onRefresh = vi.fn();
  const onPress = vi.fn();
  const onPressIn = vi.fn();
  const onPressOut = vi.fn();
  const secondRow = page.getByText('Row 2', { exact: true });

  beforeEach(async () => {
    vi.clearAllMocks();
    drawPage(
      <PhoneScreen>
        <FlatList
          testID="list"
          data={Array.from({ length: 100 }, (_, index) => index + 1)}
          renderItem={({ item }) => (
            <Pressable onPress={onPress} onPressIn={onPressIn} onPressOut={onPressOut}>
              <Text>Row {item}</Text>
            </Pressable>
          )}
          refreshControl={<RefreshControl refreshing={false} onRefresh={onRefresh} />}
        />
      </PhoneScreen>,
    );
    await expect.element(secondRow).toBeVisible();
  });

  test.each([
    ['the mouse', MOUSE],
    ['a finger', FINGER],
  ])('is refreshed, without a press on a row, if %s pulls it down by 70 pixels', (_, pointer) => {
    drag(secondRow.element(), pointer, { right: 0, down: 70 });

    expect(onRefresh).toHaveBeenCalledOnce();
    expect(onPress).not.toHaveBeenCalled();
  });

  test.each([
    ['a pull of less than 70 pixels', { right: 0, down: 69 }],
    ['a mostly sideways swipe', { right: 350, down: 180 }],
  ])('is not refreshed by %s', (_, distance) => {
    drag(secondRow.element(), FINGER, distance);

    expect(onRefresh).not.toHaveBeenCalled();
  });

  test('is not refreshed by a pull if it has been scrolled down', async () => {
    const list = page.getByTestId('list').element();
    await vi.waitFor(() => {
      list.scrollTop = 30; // has no effect until enough rows have been rendered
      expect(list.scrollTop).toBe(30);
    });

    drag(secondRow.element(), FINGER, { right: 0, down: 180 });

    expect(onRefresh).not.toHaveBeenCalled();
  });

  test('releases a pressed row when the user pulls the list', async () => {
    const row = secondRow.element();
    fire(row, 'mousedown');
    await vi.waitFor(() => expect(onPressIn).toHaveBeenCalled());

    fire(row, 'mousemove', { right: 0, down: 20 });

    await vi.waitFor(() => expect(onPressOut).toHaveBeenCalled());
    fire(row, 'mouseup'); // ends the press, so that it doesn't affect other tests
    fire(row, 'click');
  });
});

/** A distance from where the pointer was pressed, in pixels. */
interface Distance {
  right: number;
  down: number;
}

/** Presses a row, moves the pointer in ten steps, and releases it. */
function drag(row: Element, { press, move, release }: typeof MOUSE, { right, down }: Distance): void {
  fire(row, press);
  for (let step = 1; step <= 10; step++) {
    fire(row, move, { right: (right * step) / 10, down: (down * step) / 10 });
  }
  fire(row, release, { right, down });
  fire(row, 'click', { right, down }); // as a browser does
}

function fire(row: Element, type: string, { right, down }: Distance = { right: 0, down: 0 }): void {
  const position = { clientX: 50 + right, clientY: 20 + down };
  const options = { bubbles: true, cancelable: true };
  const finger = new Touch({ identifier: 1, target: document.body, ...position });
  row.dispatchEvent(
    type.startsWith('touch')
      ? new TouchEvent(type, { ...options, touches: type === FINGER.release ? [] : [finger] })
      : new MouseEvent(type, { ...options, ...position, buttons: 1 }),
  );
}
