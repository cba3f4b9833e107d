import { FlatList, Pressable, RefreshControl, Text } from 'react-native';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { PhoneScreen } from './PhoneScreen';
import { drawPage } from './testing/drawPage';
import { mouseEvent } from './testing/mouseEvent';

describe('a list of 100 rows', () => {
  const refresh = vi.fn();
  const press = vi.fn();
  const secondRow = page.getByText('Row 1', { exact: true });

  beforeEach(async () => {
    refresh.mockClear();
    press.mockClear();
    drawPage(
      <PhoneScreen>
        <FlatList
          testID="list"
          data={Array.from({ length: 100 }, (_, index) => index)}
          renderItem={({ item }) => <Text onPress={press}>Row {item}</Text>}
          refreshControl={<RefreshControl refreshing={false} onRefresh={refresh} />}
        />
      </PhoneScreen>,
    );
    await expect.element(secondRow).toBeVisible();
  });

  test('is refreshed if the mouse pulls it down, without a press on the row', () => {
    drag(secondRow.element(), { pointer: 'mouse', to: { x: 50, y: 200 } });

    expect(refresh).toHaveBeenCalledOnce();
    expect(press).not.toHaveBeenCalled();
  });

  test('is refreshed if a finger pulls it down, without a press on the row', () => {
    drag(secondRow.element(), { pointer: 'finger', to: { x: 50, y: 200 } });

    expect(refresh).toHaveBeenCalledOnce();
    expect(press).not.toHaveBeenCalled();
  });

  test.each([
    ['a short pull', { x: 50, y: 60 }],
    ['a sideways swipe', { x: 400, y: 200 }],
  ])('is not refreshed by %s', (_, to) => {
    drag(secondRow.element(), { pointer: 'finger', to });

    expect(refresh).not.toHaveBeenCalled();
  });

  test('is not refreshed if it is not at its top', async () => {
    const list = page.getByTestId('list').element();
    // Scrolls until enough rows have been rendered.
    await vi.waitFor(() => {
      list.scrollTop = 30;
      expect(list.scrollTop).toBe(30);
    });

    drag(secondRow.element(), { pointer: 'finger', to: { x: 50, y: 200 } });

    expect(refresh).not.toHaveBeenCalled();
  });
});

test('a row is released when the list is pulled', async () => {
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
  row.dispatchEvent(mouseEvent('mousemove', { y: 40 }));

  await vi.waitFor(() => expect(pressOut).toHaveBeenCalled());
  row.dispatchEvent(mouseEvent('mouseup', { y: 40 }));
});

interface Drag {
  pointer: 'mouse' | 'finger';
  to: { x: number; y: number };
}

/** Drags from (50, 20) in ten steps. As in a browser, a mouse also causes a click. */
function drag(element: Element, { pointer, to }: Drag): void {
  const [down, move, up] =
    pointer === 'mouse' ? ['mousedown', 'mousemove', 'mouseup'] : ['touchstart', 'touchmove', 'touchend'];
  const createEvent = pointer === 'mouse' ? mouseEvent : touchEvent;
  element.dispatchEvent(createEvent(down!, { x: 50, y: 20 }));
  for (let step = 1; step <= 10; step++) {
    const position = { x: 50 + ((to.x - 50) * step) / 10, y: 20 + ((to.y - 20) * step) / 10 };
    element.dispatchEvent(createEvent(move!, position));
  }
  element.dispatchEvent(createEvent(up!, to));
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
