import type { LottieDocument } from '../AnimationSource';
import { type LayerDraft, shapes } from './layers';
import type { Color, Piece } from './shapes';
import type { Motion } from './tracks';

interface Composition {
  nm: string;
  v?: string;
  /** Frames per second. */
  rate?: number;
  frames: number;
  width: number;
  height?: number;
  /** The frame at which all layers end. By default, one frame after the loop. */
  until?: number;
  /** Groups of layers by id. `scene` creates a layer that shows one of them. */
  scenes?: Readonly<Record<string, readonly LayerDraft[]>>;
  sceneFields?: object;
  /** Additional fields of the document. Nothing reads them. */
  notes?: { metadata?: object; meta?: object };
}

/** The first layer is on top. */
export function composition(options: Composition, layers: readonly LayerDraft[]): LottieDocument {
  const { nm, v = '5.7.5', rate = 100, frames, width, height = width } = options;
  const { until = frames + 1, scenes = {}, sceneFields, notes } = options;
  const finish = (drafts: readonly LayerDraft[]) => drafts.map((draft) => draft(until));
  return {
    v,
    fr: rate,
    ip: 0,
    op: frames,
    w: width,
    h: height,
    nm,
    ddd: 0,
    ...notes,
    assets: Object.entries(scenes).map(([id, drafts]) => ({ id, ...sceneFields, layers: finish(drafts) })),
    layers: finish(layers),
    markers: [],
  };
}

export interface Layer {
  nm: string;
  color: Color;
  /** The first piece is on top. */
  pieces: readonly Piece[];
  motion?: Motion;
}

interface AnimationOptions {
  width?: number;
  height?: number;
  /** The length of the loop, at 60 frames per second. */
  frames: number;
}

/** Creates a document of simple layers, each in one colour. */
export const animation = (
  nm: string,
  { width = 208, frames, height }: AnimationOptions,
  layers: readonly Layer[],
) =>
  composition(
    { nm, width, height, frames, rate: 60, until: frames },
    layers.map(({ pieces, ...layer }, index) => shapes(index + 1, pieces, layer)),
  );
