import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { renderInKit } from './kitPage/renderInKit';
import { Toggle } from './Toggle';
import { pressKey } from './testing/pressKey';

test('a switch moves at each press, but returns after a second if its parent keeps the old value', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const onChange = vi.fn();
  renderInKit(<Toggle value={false} onChange={onChange} />);
  const toggle = page.getByRole('switch');

  await userEvent.click(toggle);
  await expect.element(toggle).toBeChecked();
  await pressKey(toggle, ' ');
  await expect.element(toggle).not.toBeChecked();
  await userEvent.click(toggle);
  await expect.element(toggle).toBeChecked();
  expect(onChange.mock.calls).toEqual([[true], [false], [true]]);

  vi.advanceTimersByTime(1000);
  vi.useRealTimers(); // `expect.element` advances a fake clock, so the switch would return in any case
  await expect.element(toggle).not.toBeChecked();
});
