import { Text } from 'react-native';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { AnimatedScaleAndRotateIcon } from './AnimatedIcon';
import { renderInKit } from './kitPage/renderInKit';

/** A pressed icon would turn once in 755 milliseconds. Its animation ends after half of that time. */
const HALF_A_TURN = 755 / 2;

test('an icon shrinks and turns upside down while it is pressed, and returns when it is released', async () => {
  const onPress = vi.fn();
  renderInKit(
    <AnimatedScaleAndRotateIcon duration={HALF_A_TURN} accessibilityLabel="Edit" onPress={onPress}>
      <Text>✎</Text>
    </AnimatedScaleAndRotateIcon>,
  );
  await expect.element(page.getByRole('button', { name: 'Edit' })).toBeVisible();
  const icon = page.getByText('✎').element();

  icon.dispatchEvent(new MouseEvent('mousedown', { bubbles: true, cancelable: true, buttons: 1 }));
  await expect.poll(() => lookOf(icon)).toEqual({ isUpsideDown: true, ...scaledTo(0.7) });
  expect(onPress).not.toHaveBeenCalled();

  icon.dispatchEvent(new MouseEvent('mouseup', { bubbles: true, cancelable: true }));
  icon.dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true }));
  await expect.poll(() => lookOf(icon)).toEqual({ isUpsideDown: false, ...scaledTo(1) });
  expect(onPress).toHaveBeenCalledOnce();
});

const scaledTo = (share: number) => ({ width: expect.closeTo(share), height: expect.closeTo(share) });

/** Returns how an icon is drawn at the moment. Width and height are shares of its normal size. */
function lookOf(icon: Element) {
  // If a drawing is turned by 180°, the first and the fourth value of its matrix are negative.
  const { a, d } = new DOMMatrix(getComputedStyle(icon.parentElement!).transform);
  return { isUpsideDown: a < 0 && d < 0, width: Math.abs(a), height: Math.abs(d) };
}
