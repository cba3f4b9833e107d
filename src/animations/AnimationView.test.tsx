import { createRoot, type Root } from 'react-dom/client';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { AnimationView } from './AnimationView';
import { getColorFilters, HOME } from './index';

const colors = {
  primary: '#ff0000',
  text: '#00ff00',
  backgroundSecondary: '#0000ff',
  cardSecondary: '#ff00ff',
  disabled: '#888888',
  error: '#ffff00',
  button: { text: '#00ffff' },
};

let root: Root;
beforeEach(() => {
  document.body.innerHTML = '<div id="root"></div>';
  root = createRoot(document.getElementById('root')!);
});
afterEach(() => root.unmount());

const paintOf = (layer: string) => {
  const index = HOME.layers.findIndex(({ nm }) => nm === layer);
  const shape = document.querySelector(`.root-layer-${index} [fill]`);
  return shape && getComputedStyle(shape).fill;
};
const transforms = () =>
  Array.from(document.querySelectorAll('svg g'), (g) => g.getAttribute('transform')).join();

test('repaints a running animation without starting it again, and leaves the shared document alone', async () => {
  const before = JSON.stringify(HOME);
  root.render(<AnimationView source={HOME} colorFilters={getColorFilters('HOME', colors)} />);
  await vi.waitFor(() => expect(paintOf('Door Outlines')).toBe('rgb(0, 255, 0)'));
  const svg = document.querySelector('svg');
  const first = transforms();
  await vi.waitFor(() => expect(transforms()).not.toBe(first));

  root.render(
    <AnimationView source={HOME} colorFilters={getColorFilters('HOME', { ...colors, text: '#123456' })} />,
  );
  await vi.waitFor(() => expect(paintOf('Door Outlines')).toBe('rgb(18, 52, 86)'));
  expect(paintOf('Haus_Rahmen Outlines')).toBe('rgb(0, 255, 255)');
  expect(document.querySelector('svg')).toBe(svg);
  expect(JSON.stringify(HOME)).toBe(before);
});

test('plays only while it is to, and rests on its first frame otherwise', async () => {
  const resting = <AnimationView source={HOME} autoPlay={false} loop={false} />;
  root.render(resting);
  await vi.waitFor(() => expect(document.querySelector('svg g')).not.toBeNull());
  const first = transforms();
  root.render(<AnimationView source={HOME} />);
  await vi.waitFor(() => expect(transforms()).not.toBe(first));
  root.render(resting);
  await vi.waitFor(() => expect(transforms()).toBe(first));
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(transforms()).toBe(first);
});
