import { beforeEach, describe, expect, it, onTestFinished, test, vi } from 'vitest';
import { DarkTheme } from '#/core/themes/navigationTheme';
import { drawPage, redraw } from '#/platform/testing/drawPage';
import { AnimationView } from './AnimationView';
import * as animations from './index';

// An animation is a document with layers. Most tests play HOME, which shows a house below a cloud. Its layers have English
// and German names, as in the original drawing.
const { DONE, ERROR_ANIMATION, getColorFilters, HOME } = animations;
const CLOUD = 'Cloud_Stroke Outlines';
const DOOR = 'Door Outlines';
const WINDOW = 'Fenster1 Outlines';

// Colours as the browser returns them.
const GREEN = 'rgb(0, 255, 0)';
const BLUE = 'rgb(0, 0, 255)';
const CYAN = 'rgb(0, 255, 255)';
const TRANSPARENT = 'rgba(0, 0, 0, 0)';

/** The document of the house before any test has played it. */
const originalHome = JSON.stringify(HOME);

beforeEach(() => drawPage(null));

describe('an animation', () => {
  it('plays only while `autoPlay` is on, and then returns to its first frame', async () => {
    const paused = <AnimationView source={HOME} autoPlay={false} />;
    redraw(paused);
    await expect.poll(() => document.querySelector('svg g')).not.toBeNull();
    const firstPlace = getPlaceOfCloud();

    redraw(<AnimationView source={HOME} />);
    await expect.poll(getPlaceOfCloud).not.toBe(firstPlace);

    redraw(paused);
    await expect.poll(getPlaceOfCloud).toBe(firstPlace);
    await waitForFrames();
    expect(getPlaceOfCloud()).toBe(firstPlace);
  });

  it('is a complete, still picture for users who prefer less motion', async () => {
    const preference = vi.spyOn(window, 'matchMedia').mockReturnValue({ matches: true } as MediaQueryList);
    onTestFinished(() => preference.mockRestore());
    redraw(<AnimationView source={DONE} />);

    // The disc is the widest shape. In the first frame, it is still too small to be seen.
    await expect.poll(widthOfWidestShape).toBeGreaterThan(50);
    const getElements = () => document.querySelector('svg')!.innerHTML.split('<');
    const picture = getElements();
    await waitForFrames();
    expect(getElements()).toEqual(picture);
  });

  it('draws a drop shadow only for the layer that has one', async () => {
    // Lottie files describe a drop shadow as a list of values without names.
    const value = (k: unknown) => ({ v: { a: 0, k } });
    const shadow = {
      ty: 25,
      ef: [
        value([1, 0, 0]), // red
        value(127.5), // half of the highest opacity, 255
        value(180), // downwards
        value(15), // the distance
        value(35), // the softness, which is twice the blur radius of CSS
      ],
    };
    const layers = HOME.layers.map((layer) => (layer.nm === DOOR ? { ...layer, ef: [shadow] } : layer));

    redraw(<AnimationView source={{ ...HOME, layers }} />);

    const shadowOf = (layerName: string) => getComputedStyle(findLayer(HOME, layerName)).filter;
    await expect.poll(() => shadowOf(DOOR)).toBe('drop-shadow(rgba(255, 0, 0, 0.5) 0px 15px 17.5px)');
    expect(shadowOf(WINDOW)).toBe('none');
  });
});

describe('new colours for a running animation', () => {
  const paintHouse = (colors: { door: string; window: string }) =>
    redraw(
      <AnimationView
        source={HOME}
        colorFilters={[
          { keypath: DOOR, color: colors.door },
          { keypath: WINDOW, color: colors.window },
        ]}
      />,
    );

  it('are painted without restarting it', async () => {
    paintHouse({ door: GREEN, window: CYAN });
    await expect.poll(() => colorsOf(HOME, DOOR)).toEqual([GREEN]);
    expect(colorsOf(HOME, WINDOW)).toEqual([CYAN]);
    const svg = document.querySelector('svg');
    const firstPlace = getPlaceOfCloud();
    await expect.poll(getPlaceOfCloud).not.toBe(firstPlace);

    paintHouse({ door: BLUE, window: CYAN });

    await expect.poll(() => colorsOf(HOME, DOOR)).toEqual([BLUE]);
    expect(colorsOf(HOME, WINDOW)).toEqual([CYAN]);
    expect(document.querySelector('svg'), 'still the same drawing').toBe(svg);
  });

  it('don’t change the document, which other screens use as well', async () => {
    paintHouse({ door: GREEN, window: CYAN });
    await expect.poll(() => colorsOf(HOME, DOOR)).toEqual([GREEN]);

    expect(JSON.stringify(HOME)).toBe(originalHome);
  });
});

test('a screen’s background picture shines through the error animation, except for the disc', async () => {
  // A traffic cone stands on the disc. Some layers have French names, as in the original drawing.
  const DISC = 'Calque de forme 5';
  const BACKGROUND = 'Blanc uni 1';
  const GROUND = 'ground';
  const colors = {
    ...DarkTheme,
    background: 'transparent', // as on a screen with a background picture
    cardSecondary: '#0000ff',
  };

  redraw(
    <AnimationView source={ERROR_ANIMATION} colorFilters={getColorFilters('ERROR_ANIMATION', colors)} />,
  );

  await expect.poll(() => colorsOf(ERROR_ANIMATION, BACKGROUND)).toEqual([TRANSPARENT]);
  expect(colorsOf(ERROR_ANIMATION, GROUND)).toEqual([TRANSPARENT]);
  expect(colorsOf(ERROR_ANIMATION, DISC)).toEqual([BLUE]);
});

const documents = Object.entries(animations).filter(
  (entry): entry is [string, animations.LottieDocument] =>
    typeof entry[1] === 'object' && 'layers' in entry[1],
);

test.each(documents)('%s shows something in its middle', async (_name, source) => {
  redraw(<AnimationView source={source} speed={4} />);

  await expect
    .poll(() => visibleShapes().filter(isInMiddle), { message: 'visible shapes in the middle' })
    .not.toEqual([]);
});

/** Returns the place of the cloud above the house, which is another one in each frame. */
const getPlaceOfCloud = () => findLayer(HOME, CLOUD).getAttribute('transform');

/** Waits long enough for a playing animation to show other frames. */
const waitForFrames = () => new Promise((resolve) => setTimeout(resolve, 100));

function widthOfWidestShape(): number {
  const shapes = Array.from(document.querySelectorAll('svg path'));
  return Math.max(0, ...shapes.map((shape) => shape.getBoundingClientRect().width));
}

function findLayer({ layers }: animations.LottieDocument, layerName: string): Element {
  const index = layers.findIndex(({ nm }) => nm === layerName);
  if (index < 0) throw new Error(`The animation has no layer "${layerName}"`);
  const layer = document.querySelector(`.root-layer-${index}`);
  if (!layer) throw new Error(`The layer "${layerName}" isn't drawn`);
  return layer;
}

/** Returns the different colours in which a layer of an animation is painted. */
function colorsOf(animation: animations.LottieDocument, layerName: string): string[] {
  const shapes = findLayer(animation, layerName).querySelectorAll('path, rect');
  const colors = Array.from(shapes, (shape) => {
    const { stroke, fill } = getComputedStyle(shape);
    return shape.hasAttribute('stroke') ? stroke : fill;
  });
  return [...new Set(colors)];
}

const visibleShapes = () =>
  Array.from(document.querySelectorAll('svg g path')).filter((shape) =>
    shape.checkVisibility({ opacityProperty: true }),
  );

/** Returns whether a shape reaches into the middle of the animation, between a quarter and three quarters. */
function isInMiddle(shape: Element): boolean {
  const view = document.querySelector('svg')!.getBoundingClientRect();
  const { left, right, top, bottom, width } = shape.getBoundingClientRect();
  return (
    width > 0 &&
    right > view.left + view.width / 4 &&
    left < view.right - view.width / 4 &&
    bottom > view.top + view.height / 4 &&
    top < view.bottom - view.height / 4
  );
}
