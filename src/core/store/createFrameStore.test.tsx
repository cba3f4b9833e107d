import { beforeEach, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { drawPage } from '#/platform/testing/drawPage';
import { createFrameStore } from './createFrameStore';

const useCount = createFrameStore<{ count: number }>(() => ({ count: 0 }));

let renders: number;
function Counter() {
  renders++;
  return <h1>{useCount(({ count }) => count)}</h1>;
}

beforeEach(async () => {
  vi.restoreAllMocks();
  useCount.setState({ count: 0 });
  renders = 0;
  drawPage(<Counter />);
  await expect.element(page.getByRole('heading')).toHaveTextContent('0');
});

it('notifies its own subscribers of each change', () => {
  const onChange = vi.fn();
  const unsubscribe = useCount.subscribe(({ count }) => onChange(count));
  useCount.setState({ count: 1 });
  useCount.setState({ count: 2 });
  unsubscribe();
  expect(onChange.mock.calls).toEqual([[1], [2]]);
});

it('renders components only once if it changes several times within a frame', async () => {
  for (let count = 1; count <= 3; count++) {
    useCount.setState({ count });
    await Promise.resolve();
  }
  expect(renders).toBe(1);

  await expect.element(page.getByRole('heading')).toHaveTextContent('3');
  expect(renders).toBe(2);
});

it('updates the components of a page that renders no frames', async () => {
  vi.spyOn(window, 'requestAnimationFrame').mockReturnValue(0);
  useCount.setState({ count: 1 });
  await expect.element(page.getByRole('heading')).toHaveTextContent('1');
});
