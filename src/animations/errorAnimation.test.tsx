import { beforeEach, describe, expect, it } from 'vitest';
import { drawPage } from '#/platform/testing/drawPage';
import { AnimationView } from './AnimationView';
import { ERROR_ANIMATION, getColorFilters } from './index';

// The animation shows a traffic cone on a disc. Colour filters paint its layers in the colours of the app's theme.
describe('the error animation', () => {
  const PINK = 'rgb(235, 23, 115)';
  const WHITE = 'rgb(255, 255, 255)';
  const TRANSPARENT = 'rgba(0, 0, 0, 0)';
  /** The names of the layers in the original drawing, which are partly French. */
  const Layer = { cone: 'plot base', disc: 'Calque de forme 5', background: 'Blanc uni 1', ground: 'ground' };

  beforeEach(() => {
    const wrong = '#00ff00'; // a colour that none of the tests expects
    const colors = {
      error: '#eb1773', // pink
      cardSecondary: '#ffffff',
      background: 'transparent', // as on a screen with a background picture
      backgroundSecondary: wrong,
      primary: wrong,
      text: wrong,
      disabled: wrong,
      button: { text: wrong },
    };
    drawPage(
      <AnimationView source={ERROR_ANIMATION} colorFilters={getColorFilters('ERROR_ANIMATION', colors)} />,
    );
  });

  it('has a cone in the theme’s colour for errors, on a disc in the colour of cards', async () => {
    await expect.poll(() => colorsOf(Layer.cone)).toEqual([PINK]);
    expect(colorsOf(Layer.disc)).toEqual([WHITE]);
  });

  it('lets a screen’s background picture shine through around the disc', async () => {
    await expect.poll(() => colorsOf(Layer.background)).toEqual([TRANSPARENT]);
    expect(colorsOf(Layer.ground)).toEqual([TRANSPARENT]);
  });

  /** Returns the different colours in which a layer is painted. */
  function colorsOf(layerName: string): string[] {
    const index = ERROR_ANIMATION.layers.findIndex(({ nm }) => nm === layerName);
    const shapes = document.querySelectorAll(`.root-layer-${index} :is(path, rect)[fill]`);
    return [...new Set(Array.from(shapes, (shape) => getComputedStyle(shape).fill))];
  }
});
