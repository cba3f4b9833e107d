/*
 * Tests a swipeable row in a real browser, with mouse events that pass through the same gesture
 * handling as a finger. One test completes a swipe and uses the revealed button; the other
 * interrupts a swipe halfway. Both also check that the row's own press handler runs only when it
 * should.
 */
import { Text } from 'react-native';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { renderInKit } from './kitPage/renderInKit';
import { ListItem } from './ListItem';
import { Swipeout } from './Swipeout';
import { button } from './testing/button';
import { elementAt } from './testing/elementAt';
import { startMouseDrag } from './testing/mouse';

describe('a row with a button behind it', () => {
  const onRowPress = vi.fn();
  const onRemove = vi.fn();
  const row = button('Lamp');
  const removeButton = page.getByText('Remove');

  beforeEach(async () => {
    // The mocks are shared by the tests, so calls from an earlier test would otherwise be counted
    // again.
    vi.clearAllMocks();
    renderInKit(
      <Swipeout rightButtons={[{ onPress: onRemove, children: <Text>Remove</Text> }]}>
        <ListItem label="Lamp" onPress={onRowPress} />
      </Swipeout>,
    );
    await expect.element(row).toBeVisible();
  });

  // The swipe has to end beyond half of the distance that the row can open. A button is 80 wide,
  // less 10 for its margin and 6 for the row's corner, which gives 64, so 32 is the limit and 60
  // is well past it.
  it('reveals the button when it is swiped to the left, and isn’t pressed by the swipe', async () => {
    // With real mouse events, because the browser ends a drag with a click.
    await userEvent.dragAndDrop(row, row, {
      sourcePosition: { x: 150, y: 20 },
      targetPosition: { x: 150 - 60, y: 20 },
      steps: 5,
      force: true, // at the end of the swipe, the row isn't at its old position any more
    });
    await expect.poll(() => elementAt(removeButton.element())).toBe(removeButton.element()); // no longer covered
    await userEvent.click(removeButton);

    expect(onRemove).toHaveBeenCalledOnce();
    expect(onRowPress).not.toHaveBeenCalled();
  });

  // The blur ends the gesture without a release, so the row returns to where it rested before the
  // drag, which is the closed position.
  it('slides back, and can be pressed, if the window loses the focus during a swipe', async () => {
    const leftEdge = () => row.element().getBoundingClientRect().left;
    const restingPosition = leftEdge();

    await startMouseDrag(row.element(), { x: -60 });
    window.dispatchEvent(new FocusEvent('blur'));

    await expect.poll(leftEdge).toBe(restingPosition);
    await userEvent.click(row);
    // While it is dragged, the row lets no presses through. This fails if the interrupted swipe
    // doesn't end that state.
    expect(onRowPress).toHaveBeenCalledOnce();
  });
});
