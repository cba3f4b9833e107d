/*
 * Checks in a browser that a frame store tells its direct subscribers about each change at once,
 * while components wait for the next frame. The tests share one store and one render counter,
 * which are reset before the component is drawn again.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { drawPage } from '#/platform/testing/drawPage';
import { createFrameStore } from './createFrameStore';

/** Components that read this store render only once per frame, however often the count changes. */
const useCount = createFrameStore<{ count: number }>(() => ({ count: 0 }));

let renders: number;
function Counter() {
  renders++;
  return <h1>{useCount(({ count }) => count)}</h1>;
}

describe('a frame store', () => {
  const shownCount = page.getByRole('heading');
  beforeEach(async () => {
    vi.restoreAllMocks();
    useCount.setState({ count: 0 });
    renders = 0;
    drawPage(<Counter />);
    await expect.element(shownCount).toHaveTextContent('0');
  });

  it('notifies its own subscribers of each change', () => {
    const onChange = vi.fn();
    const unsubscribe = useCount.subscribe(({ count }) => onChange(count));
    useCount.setState({ count: 1 });
    useCount.setState({ count: 2 });
    unsubscribe();
    expect(onChange.mock.calls).toEqual([[1], [2]]);
  });

  it('renders a component only once for several changes within a frame', async () => {
    for (const count of [1, 2, 3]) {
      useCount.setState({ count });
      await Promise.resolve(); // long enough for a render, if there was one after each change
    }
    // This is still the render from beforeEach. The three changes add the same job to a set, so it
    // waits there once and later renders the newest count, 3.
    expect(renders).toBe(1);

    await expect.element(shownCount).toHaveTextContent('3');
    expect(renders).toBe(2);
  });

  it('updates the components of a hidden page, which renders no frames', async () => {
    // The callback is dropped, so the update has to come from the timer that runs after 100 ms.
    vi.spyOn(window, 'requestAnimationFrame').mockReturnValue(0);
    useCount.setState({ count: 1 });
    await expect.element(shownCount).toHaveTextContent('1');
  });
});
