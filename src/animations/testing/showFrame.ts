import lottie, { type AnimationItem } from 'lottie-web/build/player/lottie_light';
import { onTestFinished } from 'vitest';
import type { LottieDocument } from '../index';

/** Shows one frame of an animation at its original size, in the upper left corner of the page. */
export function showFrame(source: LottieDocument, frame: number): void {
  const container = document.createElement('div');
  container.style.cssText = `position: fixed; left: 0; top: 0; width: ${source.w}px; height: ${source.h}px`;
  document.body.replaceChildren(container);
  const player: AnimationItem = lottie.loadAnimation({
    container,
    renderer: 'svg',
    autoplay: false,
    animationData: structuredClone(source),
  });
  onTestFinished(() => player.destroy());
  player.goToAndStop(frame, true);
}

/** Returns the first shape with this colour that is large enough to be seen. */
export const findShape = (fill: string): Element | undefined =>
  Array.from(document.querySelectorAll(`svg path[fill="${fill}"]`)).find(
    (shape) => shape.getBoundingClientRect().width > 0,
  );

/** Measures the hole of a shape around a point, in pixels. Throws if the point isn't in a hole. */
export function measureHole(shape: Element, { around: { x, y } }: { around: { x: number; y: number } }) {
  const isShapeAt = (left: number, top: number) => document.elementsFromPoint(left, top).includes(shape);
  /** Goes from the point in one direction, until it leaves the hole and meets the shape. */
  const measure = (directionX: number, directionY: number) => {
    let distance = 0;
    while (distance < 40 && !isShapeAt(x + directionX * distance, y + directionY * distance)) {
      distance += 0.25;
    }
    if (distance === 0 || distance === 40) throw new Error('The shape has no hole around this point');
    return distance;
  };
  const [left, right, top, bottom] = [measure(-1, 0), measure(1, 0), measure(0, -1), measure(0, 1)];
  return { width: left + right, centerX: x + (right - left) / 2, centerY: y + (bottom - top) / 2 };
}
