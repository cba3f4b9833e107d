import { createRoot } from 'react-dom/client';
import { afterEach, expect, it, vi } from 'vitest';
import { createFrameStore } from './createFrameStore';

const useCount = createFrameStore<{ count: number }>(() => ({ count: 0 }));
const countUp = () => useCount.setState(({ count }) => ({ count: count + 1 }));

const rendered: number[] = [];
function Counter() {
  rendered.push(useCount(({ count }) => count));
  return null;
}
const root = createRoot(document.createElement('div'));
afterEach(() => vi.restoreAllMocks());

it('notifies its own subscribers of each change, and components once per frame', async () => {
  const reported: number[] = [];
  useCount.subscribe(({ count }) => reported.push(count));
  root.render(<Counter />);
  await vi.waitFor(() => expect(rendered).toEqual([0]));
  for (let change = 0; change < 3; change++) {
    countUp();
    await Promise.resolve();
  }
  expect(reported).toEqual([1, 2, 3]);
  expect(rendered).toEqual([0]);
  await vi.waitFor(() => expect(rendered).toEqual([0, 3]));
});

it('updates the components of a page that renders no frames', async () => {
  vi.spyOn(window, 'requestAnimationFrame').mockReturnValue(0);
  countUp();
  await vi.waitFor(() => expect(rendered.at(-1)).toBe(4));
});
