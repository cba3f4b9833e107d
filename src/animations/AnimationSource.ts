/** A Lottie document as a structure. Screens share it and only read it; a player gets a copy of its own. */
export interface LottieDocument {
  v: string;
  /** Frames per second. */
  fr: number;
  /** First frame and end frame. */
  ip: number;
  op: number;
  w: number;
  h: number;
  nm: string;
  ddd: 0;
  assets: LottieAsset[];
  /** The first layer lies on top. */
  layers: LottieLayer[];
  markers: [];
}

export interface LottieAsset {
  id: string;
  nm?: string;
  fr?: number;
  layers: LottieLayer[];
}

export interface LottieLayer {
  /** 4 shapes, 0 precomposition, 3 nothing (a parent for others), 1 one colour. */
  ty: 0 | 1 | 3 | 4;
  ind: number;
  /** A root layer's name is what a colour filter addresses it by. */
  nm?: string;
  [field: string]: unknown;
}

/** A PNG or an animated GIF; an image view takes it as its source. */
export interface PictureSource {
  uri: string;
  width: number;
  height: number;
}

export type AnimationSource = LottieDocument | PictureSource;

/** Draws a root layer, with everything inside it, in one colour. */
export interface ColorFilter {
  keypath: string;
  color: string;
}
