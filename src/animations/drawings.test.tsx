/*
 * Draws each exported animation and waits until a visible shape covers the middle of the view.
 */
import { expect, test } from 'vitest';
import { drawPage } from '#/platform/testing/drawPage';
import { AnimationView } from './AnimationView';
import * as exported from './index';

/**
 * The index also exports things that aren't animations, so only objects with `layers` are kept.
 */
const animations = Object.entries(exported).filter(
  (entry): entry is [string, exported.LottieDocument] => typeof entry[1] === 'object' && 'layers' in entry[1],
);

test.each(animations)('%s shows something in its middle', async (_name, source) => {
  drawPage(<AnimationView source={source} speed={4} style={{ width: 200, height: 200 }} />);

  // Polling gives shapes time to appear, since some are transparent or tiny at first.
  await expect.poll(shapesInMiddle, { message: 'visible shapes in the middle' }).not.toEqual([]);
});

/** Returns the visible shapes around the middle of the view, which is 100 pixels from its edges. */
const shapesInMiddle = () =>
  Array.from(document.querySelectorAll('svg g path')).filter((shape) => {
    const { left, right, top, bottom } = shape.getBoundingClientRect();
    // With this option, shapes with an opacity of 0, their own or a parent's, don't count.
    const isVisible = shape.checkVisibility({ opacityProperty: true });
    return isVisible && left < 100 && right > 100 && top < 100 && bottom > 100;
  });
