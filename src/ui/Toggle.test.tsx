/*
 * Tests how a switch behaves when its `value` prop stays false: it follows each press at first,
 * but doesn't keep a state that the app hasn't accepted.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { renderInKit } from './kitPage/renderInKit';
import { Toggle } from './Toggle';
import { pressKey } from './testing/pressKey';

const toggle = page.getByRole('switch');

test('a switch moves at each press, with the mouse or the keyboard', async () => {
  const onChange = vi.fn();
  renderInKit(<Toggle value={false} onChange={onChange} />);

  await userEvent.click(toggle);
  await expect.element(toggle).toBeChecked();
  await pressKey(toggle, ' ');
  await expect.element(toggle).not.toBeChecked();
  await userEvent.click(toggle);
  await expect.element(toggle).toBeChecked();

  // The reported values alternate although `value` never changes, because each press starts from
  // the shown state.
  expect(onChange.mock.calls).toEqual([[true], [false], [true]]);
});

test('a switch moves back after a second if the app doesn’t accept the change', async () => {
  // The fake clock has to be in place before the click, which starts the timer for moving back.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  renderInKit(<Toggle value={false} onChange={() => {}} />); // `value` stays false
  await userEvent.click(toggle);
  // Without this check, the test would also pass if the switch had never moved.
  await expect.element(toggle).toBeChecked();

  vi.advanceTimersByTime(1000);

  // From here on, the clock must not advance: `expect.element` would do that while it waits.
  vi.useRealTimers();
  await expect.element(toggle).not.toBeChecked();
});
