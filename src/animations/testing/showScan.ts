import lottie, { type AnimationItem } from 'lottie-web/build/player/lottie_light';
import { onTestFinished } from 'vitest';
import { AIR_PUVRA_SCAN_QR_CODE, AIR_PUVRA_SCAN_QR_CODE_ERROR, type LottieDocument } from '../index';

/** When the parts of the animation are on the screen, in seconds. */
const moments = {
  start: 0,
  /** The phone has arrived over the label. */
  'during the scan': 1.8,
  /** The viewfinder has closed. The phone is still in its place. */
  'after the scan': 2.8,
  end: 4.2,
};

/** Shows how a drawn phone scans the label of an air filter. Returns the phone and the middle of the label. */
export function showScan(moment: keyof typeof moments) {
  showAnimation(AIR_PUVRA_SCAN_QR_CODE, { seconds: moments[moment] });
  const phone = findShapes({ color: 'rgb(255,227,85)' }).find(isVisible);
  if (!phone) throw new Error('The phone is invisible, or it is no longer drawn in this yellow');
  const { x, y, width } = phone.getBoundingClientRect();
  const label = { x: 79, y: 73 }; // it never moves
  return {
    label,
    phone: {
      x,
      y,
      width,
      tilt: measureTilt(phone),
      covers: (point: Point) => document.elementsFromPoint(point.x, point.y).includes(phone),
      /** Returns the hole in the phone through which the label is visible. Throws if there is none. */
      measureViewfinder: () => measureHole(phone, label),
    },
  };
}

/** Shows the end of a failed scan. Returns the width of its red badge in pixels, or 0 if the badge is invisible. */
export function measureBadge({ seconds }: { seconds: number }): number {
  showAnimation(AIR_PUVRA_SCAN_QR_CODE_ERROR, { seconds });
  const badge = findShapes({ color: 'rgb(240,65,65)' }).find(isVisible);
  return Math.round(badge?.getBoundingClientRect().width ?? 0);
}

interface Point {
  x: number;
  y: number;
}

/** Shows one moment of an animation at its original size, in the upper left corner of the page. */
function showAnimation(source: LottieDocument, { seconds }: { seconds: number }): void {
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
  const lastFrame = source.op - 0.01;
  player.goToAndStop(Math.min(seconds * source.fr, lastFrame), true);
}

const findShapes = ({ color }: { color: string }) => [
  ...document.querySelectorAll<SVGPathElement>(`svg path[fill="${color}"]`),
];

const isVisible = (shape: Element) => shape.getBoundingClientRect().width > 0;

/** Returns by how many degrees a shape is turned clockwise, compared with how it was drawn. */
function measureTilt(shape: SVGPathElement): number {
  const { a, b } = shape.getScreenCTM()!;
  return (Math.atan2(b, a) * 180) / Math.PI;
}

/** Measures the hole of a shape around a point, in pixels. Throws if the point isn't in a hole. */
function measureHole(shape: Element, { x, y }: Point) {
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
  return { width: left + right, center: { x: x + (right - left) / 2, y: y + (bottom - top) / 2 } };
}
