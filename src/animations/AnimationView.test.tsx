import { beforeEach, expect, test, vi } from 'vitest';
import { drawPage, redraw } from '#/platform/testing/drawPage';
import { AnimationView } from './AnimationView';
import * as animations from './index';

const { getColorFilters, HOME } = animations;

const colors = {
  primary: '#ff0000',
  text: '#00ff00',
  background: '#0000ff',
  backgroundSecondary: '#0000ff',
  cardSecondary: '#ff00ff',
  disabled: '#888888',
  error: '#ffff00',
  button: { text: '#00ffff' },
};

beforeEach(() => drawPage(null));

const colorOf = (layer: string) => {
  const index = HOME.layers.findIndex(({ nm }) => nm === layer);
  const shape = document.querySelector(`.root-layer-${index} path`);
  return shape && getComputedStyle(shape)[shape.hasAttribute('stroke') ? 'stroke' : 'fill'];
};
const transforms = () =>
  Array.from(document.querySelectorAll('svg g'), (g) => g.getAttribute('transform')).join();

test('repaints a running animation without restarting it or changing the shared document', async () => {
  const before = JSON.stringify(HOME);
  redraw(<AnimationView source={HOME} colorFilters={getColorFilters('HOME', colors)} />);
  await vi.waitFor(() => expect(colorOf('Door Outlines')).toBe('rgb(0, 255, 0)'));
  const svg = document.querySelector('svg');
  const first = transforms();
  await vi.waitFor(() => expect(transforms()).not.toBe(first));

  redraw(
    <AnimationView source={HOME} colorFilters={getColorFilters('HOME', { ...colors, text: '#123456' })} />,
  );
  await vi.waitFor(() => expect(colorOf('Door Outlines')).toBe('rgb(18, 52, 86)'));
  expect(colorOf('Haus_Rahmen Outlines')).toBe('rgb(0, 255, 255)');
  expect(document.querySelector('svg')).toBe(svg);
  expect(JSON.stringify(HOME)).toBe(before);
});

test('plays only while autoPlay is set, and shows its first frame otherwise', async () => {
  const paused = <AnimationView source={HOME} autoPlay={false} loop={false} />;
  redraw(paused);
  await vi.waitFor(() => expect(document.querySelector('svg g')).not.toBeNull());
  const first = transforms();
  redraw(<AnimationView source={HOME} />);
  await vi.waitFor(() => expect(transforms()).not.toBe(first));
  redraw(paused);
  await vi.waitFor(() => expect(transforms()).toBe(first));
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(transforms()).toBe(first);
});

test('shows a complete still picture to users who prefer less motion', async () => {
  const { DONE } = animations;
  const reducedMotion = vi.spyOn(window, 'matchMedia').mockReturnValue({ matches: true } as MediaQueryList);
  redraw(<AnimationView source={DONE} />);
  const widest = () =>
    Math.max(0, ...Array.from(document.querySelectorAll('svg path'), (p) => p.getBoundingClientRect().width));
  await vi.waitFor(() => expect(widest()).toBeGreaterThan(50));
  const shown = transforms();
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(transforms()).toBe(shown);
  reducedMotion.mockRestore();
});

test('draws the drop shadow of a root layer', async () => {
  const value = (k: unknown) => ({ v: { a: 0, k } });
  const shadow = { ty: 25, ef: [value([1, 0, 0]), value(127.5), value(180), value(15), value(35)] };
  const layers = HOME.layers.map((layer, index) => (index === 2 ? { ...layer, ef: [shadow] } : layer));
  redraw(<AnimationView source={{ ...HOME, layers }} />);
  await vi.waitFor(() =>
    expect(getComputedStyle(document.querySelector('.root-layer-2')!).filter).toBe(
      'drop-shadow(rgba(255, 0, 0, 0.5) 0px 15px 17.5px)',
    ),
  );
  expect(getComputedStyle(document.querySelector('.root-layer-1')!).filter).toBe('none');
});

const documents = Object.entries(animations).filter(
  (entry): entry is [string, animations.LottieDocument] =>
    typeof entry[1] === 'object' && 'layers' in entry[1],
);

test.each(documents)('%s shows something in its middle', async (_name, source) => {
  redraw(<AnimationView source={source} speed={4} />);
  await vi.waitFor(() => {
    const view = document.querySelector('svg')!.getBoundingClientRect();
    const isInMiddle = (path: Element) => {
      const { left, right, top, bottom } = path.getBoundingClientRect();
      return (
        right > view.left + view.width / 4 &&
        left < view.right - view.width / 4 &&
        bottom > view.top + view.height / 4 &&
        top < view.bottom - view.height / 4 &&
        right > left
      );
    };
    const shown = Array.from(document.querySelectorAll('svg g path')).filter((path) =>
      path.checkVisibility({ opacityProperty: true }),
    );
    expect(shown.some(isInMiddle)).toBe(true);
  });
});
