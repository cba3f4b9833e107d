import { View } from 'react-native';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { Egg } from './Egg';
import { renderInKit } from './kitPage/renderInKit';
import { dragMouse } from './testing/mouse';

/** The app's version number is such an area: a secret series of strokes switches the admin mode on. */
describe('an area with the secret "right, tap, down"', () => {
  const onCatch = vi.fn();
  /** Called with each stroke: L, R, T (a tap) or D. */
  const onAction = vi.fn();
  const area = page.getByTestId('drawing area');
  const draw = (stroke: { x?: number; y?: number }) => dragMouse(area.element(), stroke);

  beforeEach(async () => {
    vi.clearAllMocks();
    // The prop for the secret is really called `setps`.
    renderInKit(
      <Egg setps="rtd" onCatch={onCatch} onAction={onAction}>
        <View testID="drawing area" style={{ width: 200, height: 200 }} />
      </Egg>,
    );
    await expect.element(area).toBeVisible();
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  });
  afterEach(() => void vi.useRealTimers());

  it('recognises the secret, even after other strokes', async () => {
    await draw(LEFT);
    await draw(RIGHT);
    await draw(TAP);
    expect(onCatch).not.toHaveBeenCalled();
    await draw(DOWN);

    expect(onCatch).toHaveBeenCalledOnce();
    expect(onAction.mock.calls).toEqual([['L'], ['R'], ['T'], ['D']]);
  });

  it('forgets the first strokes after a pause of two seconds', async () => {
    await draw(RIGHT);
    await draw(TAP);
    vi.advanceTimersByTime(2000);
    await draw(DOWN);

    expect(onAction.mock.calls).toEqual([['R'], ['T'], ['D']]);
    expect(onCatch).not.toHaveBeenCalled();
  });
});

// Strokes of more than 15 pixels have a direction. A little slant doesn't matter.
const LEFT = { x: -40, y: 5 };
const RIGHT = { x: 16, y: 3 };
const DOWN = { y: 40 };
const TAP = { x: 15 };
