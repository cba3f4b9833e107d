import { Text } from 'react-native';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { AnimatedScaleAndRotateIcon } from './AnimatedIcon';
import { renderInKit } from './kitPage/renderInKit';

/** The animation time after which a pressed icon has turned upside down, in milliseconds. */
const HALF_A_TURN = 755 / 2;

test('an icon shrinks and turns while it is pressed, and returns when it is released', async () => {
  const onPress = vi.fn();
  renderInKit(
    <AnimatedScaleAndRotateIcon duration={HALF_A_TURN} accessibilityLabel="Edit" onPress={onPress}>
      <Text>✎</Text>
    </AnimatedScaleAndRotateIcon>,
  );
  await expect.element(page.getByRole('button', { name: 'Edit' })).toBeVisible();
  const icon = page.getByText('✎').element();

  icon.dispatchEvent(new MouseEvent('mousedown', { bubbles: true, cancelable: true, buttons: 1 }));
  await expect.poll(() => scaleOf(icon)).toEqual({ x: expect.closeTo(-0.7), y: expect.closeTo(-0.7) });
  expect(onPress).not.toHaveBeenCalled();

  icon.dispatchEvent(new MouseEvent('mouseup', { bubbles: true, cancelable: true }));
  icon.dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true }));
  await expect.poll(() => scaleOf(icon)).toEqual({ x: expect.closeTo(1), y: expect.closeTo(1) });
  expect(onPress).toHaveBeenCalledOnce();
});

/** Returns the size of an animated icon as a share of its normal size. It is negative if the icon is upside down. */
function scaleOf(icon: Element) {
  const { a, d } = new DOMMatrix(getComputedStyle(icon.parentElement!).transform);
  return { x: a, y: d };
}
