import { View } from 'react-native';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { Egg } from './Egg';
import { renderInKit } from './kitPage/renderInKit';
import { dragMouse } from './testing/mouse';

describe('a drawing ground with the secret "right, tap, down"', () => {
  const onCatch = vi.fn();
  const onAction = vi.fn();
  const ground = page.getByTestId('drawing ground');
  const draw = (stroke: { x?: number; y?: number }) => dragMouse(ground.element(), stroke);

  beforeEach(async () => {
    vi.clearAllMocks();
    renderInKit(
      <Egg setps="rtd" onCatch={onCatch} onAction={onAction}>
        <View testID="drawing ground" style={{ width: 200, height: 200 }} />
      </Egg>,
    );
    await expect.element(ground).toBeVisible();
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  });
  afterEach(() => void vi.useRealTimers());

  it('recognises the secret, even after other strokes', async () => {
    await draw({ x: -40, y: 5 }); // left
    await draw({ x: 16, y: 3 }); // right
    await draw({ x: 15 }); // too short for a stroke, so it's a tap
    expect(onCatch).not.toHaveBeenCalled();
    await draw({ y: 40 }); // down

    expect(onCatch).toHaveBeenCalledOnce();
    expect(onAction.mock.calls).toEqual([['L'], ['R'], ['T'], ['D']]);
  });

  it('forgets the first strokes after a pause of two seconds', async () => {
    await draw({ x: 40 });
    await draw({ x: 0 });
    vi.advanceTimersByTime(2000);
    await draw({ y: 40 });

    expect(onAction.mock.calls).toEqual([['R'], ['T'], ['D']]);
    expect(onCatch).not.toHaveBeenCalled();
  });
});
