import type { LottieLayer } from '../AnimationSource';
import type { Color, Piece } from './shapes';
import { constant, type Motion, transform } from './tracks';

export interface LayerOptions {
  nm?: string;
  /** The number of the layer that this one moves with. */
  parent?: number;
  motion?: Motion;
  /** A `source` isn't drawn, but masks the `shown` layer below it, which is visible only inside the source. */
  matte?: 'source' | 'shown';
  effects?: readonly object[];
}

/** Creates a layer that ends at frame `op`. All layers of a document end at the same frame. */
export type LayerDraft = (op: number) => LottieLayer;

const MATTES = { source: { td: 1 }, shown: { tt: 1 } };

const layer =
  (ty: LottieLayer['ty'], ind: number, own: object, options: LayerOptions = {}): LayerDraft =>
  (op) => {
    const { nm, parent, motion = {}, matte, effects } = options;
    return {
      ddd: 0,
      ind,
      ty,
      ...(nm !== undefined && { nm }),
      ...(parent !== undefined && { parent }),
      ...(matte && MATTES[matte]),
      ...(effects && { ef: effects }),
      sr: 1,
      st: 0,
      ip: 0,
      op,
      bm: 0,
      ao: 0,
      ks: transform(motion),
      ...own,
    };
  };

/** The first piece is on top. */
export const shapes = (
  ind: number,
  pieces: readonly Piece[],
  { color = '#000000', ...options }: LayerOptions & { color?: Color } = {},
): LayerDraft => layer(4, ind, { shapes: pieces.map((piece) => piece(color)) }, options);

/** Creates an invisible layer that other layers can have as their parent, to move with it. */
export const nullLayer = (ind: number, options?: LayerOptions): LayerDraft => layer(3, ind, {}, options);

/** Creates a layer that shows one of the document's scenes. */
export const scene = (
  ind: number,
  refId: string,
  [w, h]: readonly [number, number],
  options?: LayerOptions,
): LayerDraft => layer(0, ind, { refId, w, h }, options);

export const solid = (
  ind: number,
  sc: Color,
  [sw, sh]: readonly [number, number],
  options?: LayerOptions,
): LayerDraft => layer(1, ind, { sc, sw, sh }, options);

interface Shadow {
  /** From 0 to 255. */
  opacity: number;
  /** In degrees, clockwise from straight up. */
  direction: number;
  distance: number;
  softness: number;
}

/** Creates a black shadow of everything that the layer draws. */
export function dropShadow({ opacity, direction, distance, softness }: Shadow): object {
  const values: [name: string, ty: number, value: unknown][] = [
    ['Shadow Color', 2, [0, 0, 0]],
    ['Opacity', 0, opacity],
    ['Direction', 1, direction],
    ['Distance', 0, distance],
    ['Softness', 0, softness],
  ];
  return {
    ty: 25,
    nm: 'Drop Shadow',
    mn: 'ADBE Drop Shadow',
    en: 1,
    ix: 0,
    np: values.length,
    ef: values.map(([nm, ty, value], index) => ({
      ty,
      nm,
      mn: `ADBE Drop Shadow-000${index + 1}`,
      ix: index + 1,
      v: constant(value),
    })),
  };
}
