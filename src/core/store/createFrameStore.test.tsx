import { createRoot } from 'react-dom/client';
import { afterEach, expect, it, vi } from 'vitest';
import { createFrameStore } from './createFrameStore';

const useCount = createFrameStore<{ count: number }>(() => ({ count: 0 }));
const countUp = () => useCount.setState(({ count }) => ({ count: count + 1 }));

const drawn: number[] = [];
function Counter() {
  drawn.push(useCount(({ count }) => count));
  return null;
}
const root = createRoot(document.createElement('div'));
afterEach(() => vi.restoreAllMocks());

it('tells its own listeners of each change, and components once a frame', async () => {
  const told: number[] = [];
  useCount.subscribe(({ count }) => told.push(count));
  root.render(<Counter />);
  await vi.waitFor(() => expect(drawn).toEqual([0]));
  for (let change = 0; change < 3; change++) {
    countUp();
    await Promise.resolve();
  }
  expect(told).toEqual([1, 2, 3]);
  expect(drawn).toEqual([0]);
  await vi.waitFor(() => expect(drawn).toEqual([0, 3]));
});

it('reaches components of a page that draws no frames', async () => {
  vi.spyOn(window, 'requestAnimationFrame').mockReturnValue(0);
  countUp();
  await vi.waitFor(() => expect(drawn.at(-1)).toBe(4));
});
