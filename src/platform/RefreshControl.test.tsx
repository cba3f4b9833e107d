import { FlatList, Pressable, RefreshControl, Text } from 'react-native';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { PhoneScreen } from './PhoneScreen';
import { drawPage } from './testing/drawPage';
import { mouseEvent } from './testing/mouseEvent';

test('a pressed row is released when the user pulls the list', async () => {
  const pressIn = vi.fn();
  const pressOut = vi.fn();
  drawPage(
    <FlatList
      data={['Row']}
      renderItem={({ item }) => (
        <Pressable onPressIn={pressIn} onPressOut={pressOut}>
          <Text>{item}</Text>
        </Pressable>
      )}
      refreshControl={<RefreshControl refreshing={false} />}
    />,
  );
  await expect.element(page.getByText('Row')).toBeVisible();
  const row = page.getByText('Row').element();

  row.dispatchEvent(mouseEvent('mousedown', { y: 20 }));
  await vi.waitFor(() => expect(pressIn).toHaveBeenCalled());

  row.dispatchEvent(mouseEvent('mousemove', { y: 40 })); // pulls the list by 20 pixels
  await vi.waitFor(() => expect(pressOut).toHaveBeenCalled());
  row.dispatchEvent(mouseEvent('mouseup', { y: 40 })); // so that the press doesn't affect other tests
});

describe('a list of 100 rows', () => {
  const refresh = vi.fn();
  const press = vi.fn();
  const secondRow = page.getByText('Row 2', { exact: true });

  beforeEach(async () => {
    refresh.mockClear();
    press.mockClear();
    drawPage(
      <PhoneScreen>
        <FlatList
          testID="list"
          data={Array.from({ length: 100 }, (_, index) => index + 1)}
          renderItem={({ item }) => <Text onPress={press}>Row {item}</Text>}
          refreshControl={<RefreshControl refreshing={false} onRefresh={refresh} />}
        />
      </PhoneScreen>,
    );
    await expect.element(secondRow).toBeVisible();
  });

  test.each(['mouse', 'finger'] as const)(
    'is refreshed, without a press on a row, if a %s pulls it down by 70 pixels',
    (pointer) => {
      drag(secondRow.element(), { pointer, right: 0, down: 70 });

      expect(refresh).toHaveBeenCalledOnce();
      expect(press).not.toHaveBeenCalled();
    },
  );

  test.each([
    ['a pull of less than 70 pixels', { right: 0, down: 69 }],
    ['a mostly sideways swipe', { right: 350, down: 180 }],
  ])('is not refreshed by %s', (_, distance) => {
    drag(secondRow.element(), { pointer: 'finger', ...distance });

    expect(refresh).not.toHaveBeenCalled();
  });

  test('is not refreshed by a pull if it has been scrolled down', async () => {
    const list = page.getByTestId('list').element();
    await vi.waitFor(() => {
      list.scrollTop = 30; // has no effect until enough rows have been rendered
      expect(list.scrollTop).toBe(30);
    });

    drag(secondRow.element(), { pointer: 'finger', right: 0, down: 180 });

    expect(refresh).not.toHaveBeenCalled();
  });
});

interface Drag {
  pointer: 'mouse' | 'finger';
  /** How far the pointer moves, in pixels. */
  right: number;
  down: number;
}

/** Drags from (50, 20) in ten steps. As in a browser, a click follows. */
function drag(element: Element, { pointer, right, down }: Drag): void {
  const [start, move, end] =
    pointer === 'mouse' ? ['mousedown', 'mousemove', 'mouseup'] : ['touchstart', 'touchmove', 'touchend'];
  const createEvent = pointer === 'mouse' ? mouseEvent : touchEvent;
  element.dispatchEvent(createEvent(start!, { x: 50, y: 20 }));
  for (let step = 1; step <= 10; step++) {
    const position = { x: 50 + (right * step) / 10, y: 20 + (down * step) / 10 };
    element.dispatchEvent(createEvent(move!, position));
  }
  const to = { x: 50 + right, y: 20 + down };
  element.dispatchEvent(createEvent(end!, to));
  element.dispatchEvent(mouseEvent('click', to));
}

function touchEvent(type: string, { x, y }: { x: number; y: number }): TouchEvent {
  const finger = new Touch({ identifier: 1, target: document.body, clientX: x, clientY: y });
  return new TouchEvent(type, {
    bubbles: true,
    cancelable: true,
    touches: type === 'touchend' ? [] : [finger],
  });
}
