import lottie from 'lottie-web/build/player/lottie_light';
import { afterEach, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { drawPage, redraw } from '#/platform/testing/drawPage';
import { AnimationView } from './AnimationView';
import { DONE, ERROR_ANIMATION, HOME, type LottieDocument } from './index';

// An animation is a document with layers. Most tests play HOME, which shows a house below a cloud. Its layers have English
// and German names, as in the original drawing.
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
  it('is 208 pixels wide and high by default', () => {
    redraw(<AnimationView source={HOME} />);

    const { width, height } = document.querySelector('svg')!.getBoundingClientRect();
    expect({ width, height }).toEqual({ width: 208, height: 208 });
  });

  it('starts when `autoPlay` is switched on', async () => {
    redraw(<AnimationView source={HOME} autoPlay={false} />);
    const firstPlace = getPlaceOfCloud();

    redraw(<AnimationView source={HOME} autoPlay />);

    await expect.poll(getPlaceOfCloud).not.toBe(firstPlace);
  });

  it('returns to its first frame when `autoPlay` is switched off', async () => {
    redraw(<AnimationView source={HOME} autoPlay />);
    const firstPlace = getPlaceOfCloud();
    await expect.poll(getPlaceOfCloud).not.toBe(firstPlace);

    redraw(<AnimationView source={HOME} autoPlay={false} />);
    await untilAnotherAnimationPlays();

    expect(getPlaceOfCloud()).toBe(firstPlace);
  });

  it('draws a drop shadow only for the layer that has one', () => {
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
    expect(shadowOf(DOOR)).toBe('drop-shadow(rgba(255, 0, 0, 0.5) 0px 15px 17.5px)');
    expect(shadowOf(WINDOW)).toBe('none');
  });
});

describe('for users who prefer less motion, an animation', () => {
  beforeEach(() => {
    vi.spyOn(window, 'matchMedia').mockReturnValue({ matches: true } as MediaQueryList);
  });
  afterEach(() => void vi.restoreAllMocks());

  it('stands still', async () => {
    redraw(<AnimationView source={HOME} />);
    const place = getPlaceOfCloud();

    await untilAnotherAnimationPlays();

    expect(getPlaceOfCloud()).toBe(place);
  });

  it('shows a complete picture', () => {
    redraw(<AnimationView source={DONE} />);

    // In the first frame, the disc is only 60 pixels wide.
    const disc = findLayer(DONE, 'disc').getBoundingClientRect();
    expect(disc.width).toBeCloseTo(100);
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
    expect(colorsOf(HOME, DOOR)).toEqual([GREEN]);
    expect(colorsOf(HOME, WINDOW)).toEqual([CYAN]);
    const svg = document.querySelector('svg');
    const firstPlace = getPlaceOfCloud();
    await expect.poll(getPlaceOfCloud).not.toBe(firstPlace);

    paintHouse({ door: BLUE, window: CYAN });

    expect(colorsOf(HOME, DOOR)).toEqual([BLUE]);
    expect(colorsOf(HOME, WINDOW)).toEqual([CYAN]);
    expect(document.querySelector('svg'), 'still the same drawing').toBe(svg);
  });

  it('don’t change the document, which other screens use as well', () => {
    paintHouse({ door: GREEN, window: CYAN });
    expect(colorsOf(HOME, DOOR)).toEqual([GREEN]);

    expect(JSON.stringify(HOME)).toBe(originalHome);
  });
});

it('a screen’s background picture shines through a layer that is painted transparent', () => {
  const BACKGROUND = 'Blanc uni 1'; // French for "plain white"
  const colorFilters = [{ keypath: BACKGROUND, color: 'transparent' }];

  redraw(<AnimationView source={ERROR_ANIMATION} colorFilters={colorFilters} />);

  expect(colorsOf(ERROR_ANIMATION, BACKGROUND)).toEqual([TRANSPARENT]);
});

/** Returns the place of the cloud above the house, which is another one in each frame. */
const getPlaceOfCloud = () => findLayer(HOME, CLOUD).getAttribute('transform');

/** Waits until a second animation has played some frames. All animations that are playing advance together. */
async function untilAnotherAnimationPlays() {
  const container = document.createElement('div');
  const animation = lottie.loadAnimation({
    container,
    renderer: 'svg',
    animationData: structuredClone(HOME),
  });
  onTestFinished(() => animation.destroy());
  await expect
    .poll(() => animation.currentFrame, { message: 'The second animation plays' })
    .toBeGreaterThan(5);
}

function findLayer({ layers }: LottieDocument, layerName: string): Element {
  const index = layers.findIndex(({ nm }) => nm === layerName);
  if (index < 0) throw new Error(`The animation has no layer "${layerName}"`);
  const layer = document.querySelector(`.root-layer-${index}`);
  if (!layer) throw new Error(`The layer "${layerName}" isn't drawn`);
  return layer;
}

/** Returns the different colours in which a layer of an animation is painted. */
function colorsOf(animation: LottieDocument, layerName: string): string[] {
  const shapes = findLayer(animation, layerName).querySelectorAll('path, rect');
  const colors = Array.from(shapes, (shape) => {
    const { stroke, fill } = getComputedStyle(shape);
    return shape.hasAttribute('stroke') ? stroke : fill;
  });
  return [...new Set(colors)];
}
