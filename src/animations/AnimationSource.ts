/** A Lottie document. Screens share it and must not change it. Each player works on its own copy. */
export interface LottieDocument {
  v: string;
  /** Frames per second. */
  fr: number;
  /** `ip` is the first frame, `op` the end frame. */
  ip: number;
  op: number;
  w: number;
  h: number;
  nm: string;
  ddd: 0;
  assets: LottieAsset[];
  /** The first layer is on top. */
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
  /** The type of the layer: 0 is a precomposition, 1 a solid colour, 3 an invisible parent, 4 shapes. */
  ty: 0 | 1 | 3 | 4;
  ind: number;
  /** The name by which colour filters find a root layer. */
  nm?: string;
  [field: string]: unknown;
}

/** A PNG or an animated GIF, in the form that an image view takes as its source. */
export interface PictureSource {
  uri: string;
  width: number;
  height: number;
}

export type AnimationSource = LottieDocument | PictureSource;

/** Paints a root layer, with everything inside it, in one colour. */
export interface ColorFilter {
  keypath: string;
  color: string;
}
