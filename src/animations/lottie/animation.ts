import type { LottieDocument } from '../AnimationSource';
import { type LayerDraft, shapes } from './layers';
import type { Color, Piece } from './shapes';
import type { Motion } from './tracks';

interface Composition {
  nm: string;
  v?: string;
  /** Frames a second. */
  rate?: number;
  /** Length of the loop. */
  frames: number;
  width: number;
  height?: number;
  /** The frame up to which the layers are drawn. */
  until?: number;
  /** What layers show by its id. */
  scenes?: Readonly<Record<string, readonly LayerDraft[]>>;
  /** What stands in a scene beside its layers. */
  sceneFields?: object;
  /** Further fields of the document; nothing reads them. */
  notes?: { metadata?: object; meta?: object };
}

/** A document whose layers are built one by one; the first lies on top. */
export function composition(sheet: Composition, layers: readonly LayerDraft[]): LottieDocument {
  const { nm, v = '5.7.5', rate = 100, frames, width, height = width } = sheet;
  const { until = frames + 1, scenes = {}, sceneFields, notes } = sheet;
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
  /** The first one lies on top. */
  pieces: readonly Piece[];
  motion?: Motion;
}

interface Sheet {
  width?: number;
  height?: number;
  /** Length of the loop, at 60 frames a second. */
  frames: number;
}

/** A document of plain layers, each in one colour. */
export const animation = (nm: string, { width = 208, frames, height }: Sheet, layers: readonly Layer[]) =>
  composition(
    { nm, width, height, frames, rate: 60, until: frames },
    layers.map(({ pieces, ...layer }, index) => shapes(index + 1, pieces, layer)),
  );
