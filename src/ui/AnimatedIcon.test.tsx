import { Text } from 'react-native';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { AnimatedScaleAndRotateIcon } from './AnimatedIcon';
import { renderInKit } from './kitPage/renderInKit';
import { button } from './testing/button';

/** A pressed icon would turn once in 755 milliseconds. Its animation ends after half of that time. */
const HALF_A_TURN = 755 / 2;

test('an icon shrinks and turns upside down while it is pressed, and returns when it is released', async () => {
  const onPress = vi.fn();
  renderInKit(
    <AnimatedScaleAndRotateIcon duration={HALF_A_TURN} accessibilityLabel="Edit" onPress={onPress}>
      <Text>✎</Text>
    </AnimatedScaleAndRotateIcon>,
  );
  await expect.element(button('Edit')).toBeVisible();
  const icon = page.getByText('✎').element();
  const getTransform = () => icon.parentElement!.style.transform;

  // `userEvent` can't hold an icon down: it releases the mouse at once.
  icon.dispatchEvent(new MouseEvent('mousedown', { bubbles: true, cancelable: true, buttons: 1 }));
  await expect.poll(getTransform).toBe('rotate(180deg) scale(0.7)');
  expect(onPress).not.toHaveBeenCalled();

  icon.dispatchEvent(new MouseEvent('mouseup', { bubbles: true, cancelable: true }));
  icon.dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true }));
  await expect.poll(getTransform).toBe('rotate(0deg) scale(1)');
  expect(onPress).toHaveBeenCalledOnce();
});
