import { FlatList, Pressable, RefreshControl, Text } from 'react-native';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { PhoneScreen } from './PhoneScreen';
import { drawPage } from './testing/drawPage';
import { mouseEvent } from './testing/mouseEvent';

describe('a long list', () => {
  const refresh = vi.fn();
  const press = vi.fn();
  const pressIn = vi.fn();
  const pressOut = vi.fn();
  const secondRow = page.getByText('Row 2', { exact: true });

  beforeEach(async () => {
    vi.clearAllMocks();
    drawPage(
      <PhoneScreen>
        <FlatList
          testID="list"
          data={Array.from({ length: 100 }, (_, index) => index + 1)}
          renderItem={({ item }) => (
            <Pressable onPress={press} onPressIn={pressIn} onPressOut={pressOut}>
              <Text>Row {item}</Text>
            </Pressable>
          )}
          refreshControl={<RefreshControl refreshing={false} onRefresh={refresh} />}
        />
      </PhoneScreen>,
    );
    await expect.element(secondRow).toBeVisible();
  });

  test.each([
    ['the mouse', mouseOn],
    ['a finger', fingerOn],
  ])('is refreshed, without a press on a row, if %s pulls it down by 70 pixels', (_, pointerOn) => {
    drag(pointerOn(secondRow.element()), { right: 0, down: 70 });

    expect(refresh).toHaveBeenCalledOnce();
    expect(press).not.toHaveBeenCalled();
  });

  test.each([
    ['a pull of less than 70 pixels', { right: 0, down: 69 }],
    ['a mostly sideways swipe', { right: 350, down: 180 }],
  ])('is not refreshed by %s', (_, distance) => {
    drag(fingerOn(secondRow.element()), distance);

    expect(refresh).not.toHaveBeenCalled();
  });

  test('is not refreshed by a pull if it has been scrolled down', async () => {
    const list = page.getByTestId('list').element();
    await vi.waitFor(() => {
      list.scrollTop = 30; // has no effect until enough rows have been rendered
      expect(list.scrollTop).toBe(30);
    });

    drag(fingerOn(secondRow.element()), { right: 0, down: 180 });

    expect(refresh).not.toHaveBeenCalled();
  });

  test('releases a pressed row when the user pulls the list', async () => {
    const mouse = mouseOn(secondRow.element());
    mouse.press();
    await vi.waitFor(() => expect(pressIn).toHaveBeenCalled());

    mouse.move({ right: 0, down: 20 });

    await vi.waitFor(() => expect(pressOut).toHaveBeenCalled());
    mouse.release(); // so that the press doesn't affect other tests
  });
});

interface Pointer {
  press(): void;
  /** Moves to a distance in pixels from the place of the press. */
  move(distance: { right: number; down: number }): void;
  release(): void;
}

/** Presses, moves the pointer in ten steps, and releases it. */
function drag(pointer: Pointer, { right, down }: { right: number; down: number }): void {
  pointer.press();
  for (let step = 1; step <= 10; step++) {
    pointer.move({ right: (right * step) / 10, down: (down * step) / 10 });
  }
  pointer.release();
}

function mouseOn(element: Element): Pointer {
  return createPointer(element, mouseEvent, { press: 'mousedown', move: 'mousemove', release: 'mouseup' });
}

function fingerOn(element: Element): Pointer {
  return createPointer(element, touchEvent, { press: 'touchstart', move: 'touchmove', release: 'touchend' });
}

function createPointer(
  element: Element,
  createEvent: (type: string, position: { x: number; y: number }) => Event,
  types: Record<keyof Pointer, string>,
): Pointer {
  let position = { x: 50, y: 20 };
  return {
    press: () => element.dispatchEvent(createEvent(types.press, position)),
    move({ right, down }) {
      position = { x: 50 + right, y: 20 + down };
      element.dispatchEvent(createEvent(types.move, position));
    },
    release() {
      element.dispatchEvent(createEvent(types.release, position));
      element.dispatchEvent(mouseEvent('click', position)); // as a browser does
    },
  };
}

function touchEvent(type: string, { x, y }: { x: number; y: number }): TouchEvent {
  const finger = new Touch({ identifier: 1, target: document.body, clientX: x, clientY: y });
  return new TouchEvent(type, {
    bubbles: true,
    cancelable: true,
    touches: type === 'touchend' ? [] : [finger],
  });
}
