/*
 * Writes a whole Lottie document by hand, without the helpers in `lottie`. Each name becomes a
 * centred grey circle that shrinks to 85 percent and grows back over 200 frames, which is two
 * seconds at 100 frames per second. An empty list of names gives a document without layers.
 */
import type { LottieDocument, LottieLayer } from './AnimationSource';

const still = (k: unknown) => ({ a: 0, k });

/** A pulsing ring that holds the place of an animation; its root layers bear the given names. */
export function plainDocument(
  nm: string,
  layerNames: readonly string[] = ['Ring'],
  w = 208,
  h = w,
): LottieDocument {
  const layers = layerNames.map((name, index): LottieLayer => {
    // Gives each layer its own size, always smaller than the shorter side. At 208 by 208 one name
    // gives 104, and three give 156, 104 and 52. The largest is on top, but its faint fill lets
    // the others show through.
    const size = (Math.min(w, h) * (layerNames.length - index)) / (layerNames.length + 1);
    // The layer's `op`, the last scale key and the document's `op` are all 200 and have to change
    // together.
    return {
      ty: 4,
      ind: index + 1,
      nm: name,
      ddd: 0,
      sr: 1,
      st: 0,
      ip: 0,
      op: 200,
      bm: 0,
      ao: 0,
      ks: {
        a: still([0, 0]),
        p: still([w / 2, h / 2]),
        r: still(0),
        o: still(100),
        s: {
          a: 1,
          k: [
            { t: 0, s: [100, 100], o: { x: [0.4], y: [0] }, i: { x: [0.6], y: [1] } },
            { t: 100, s: [85, 85], o: { x: [0.4], y: [0] }, i: { x: [0.6], y: [1] } },
            { t: 200, s: [100, 100] },
          ],
        },
      },
      shapes: [
        {
          ty: 'gr',
          it: [
            { ty: 'el', d: 1, s: still([size, size]), p: still([0, 0]) },
            { ty: 'st', c: still([0.5, 0.5, 0.5]), o: still(100), w: still(3), lc: 2, lj: 2 },
            { ty: 'fl', c: still([0.5, 0.5, 0.5]), o: still(20), r: 1, bm: 0 },
            {
              ty: 'tr',
              a: still([0, 0]),
              p: still([0, 0]),
              s: still([100, 100]),
              r: still(0),
              o: still(100),
            },
          ],
        },
      ],
    };
  });
  return { v: '5.7.5', fr: 100, ip: 0, op: 200, w, h, nm, ddd: 0, assets: [], layers, markers: [] };
}
