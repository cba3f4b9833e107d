/*
 * Tests the dropdown in a real browser by its layout: an element is drawn right below it, and the
 * gap between that and the header tells how far the content is open. The duration of 0 skips the
 * animation.
 */
import { View } from 'react-native';
import { beforeEach, describe, expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { Button } from './Button';
import { Dropdown, useDropdownToggle } from './Dropdown';
import { renderInKit } from './kitPage/renderInKit';
import { button } from './testing/button';

describe('a dropdown with 120 points of content', () => {
  // Finds the header only while the dropdown is closed, because the open one is called "Select".
  const closedHeader = button('Mode');

  beforeEach(() => {
    renderInKit(
      <>
        <Dropdown header="Mode" expandedStateHeader="Select" animationDuration={0}>
          <View style={{ height: 120 }}>
            <CloseButton />
          </View>
        </Dropdown>
        <View testID="below" />
      </>,
    );
  });

  it('is closed at first', async () => {
    await expect.element(closedHeader).toHaveAttribute('aria-expanded', 'false');
    await expect.poll(visibleHeight).toBe(0);
  });

  it('opens to the height of its content', async () => {
    await userEvent.click(closedHeader);

    await expect.poll(visibleHeight).toBe(120);
  });

  it('can be closed by a button in its content', async () => {
    await userEvent.click(closedHeader);
    // The button in the content is inert until the dropdown is open, so the test has to wait
    // before it clicks.
    await expect.poll(visibleHeight).toBe(120);

    await userEvent.click(button('Close'));

    await expect.poll(visibleHeight).toBe(0);
    await expect.element(closedHeader).toBeVisible();
  });

  /** Returns how much of the content is visible: the space between the header and the next element. */
  function visibleHeight(): number {
    // Has to match both titles, because the height is measured in both states.
    const header = button(/^(Mode|Select)$/).element();
    const below = page.getByTestId('below').element();
    return below.getBoundingClientRect().top - header.getBoundingClientRect().bottom;
  }
});

/**
 * A component of its own, because the hook reads a context that exists only below `Dropdown`.
 */
const CloseButton = () => <Button text="Close" onPress={useDropdownToggle()} />;
