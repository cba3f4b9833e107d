import type { PictureSource } from '#/animations/AnimationSource';
import bulbE14 from './pictures/bulb_e14.webp';
import bulbE14Color from './pictures/bulb_e14_color.webp';
import bulbE27 from './pictures/bulb_e27.webp';
import bulbE27Color from './pictures/bulb_e27_color.webp';
import bulbG95Vintage from './pictures/bulb_g95_vintage.webp';
import bulbGu10 from './pictures/bulb_gu10.webp';
import bulbGu10Color from './pictures/bulb_gu10_color.webp';
import drinuDetail from './pictures/drinu_detail.webp';
import ledStrip from './pictures/led_strip.webp';
import pq3Detail from './pictures/pq3_detail.webp';
import pq3DetailLeaf from './pictures/pq3_detail_leaf.webp';
import pq3DetailLight from './pictures/pq3_detail_light.webp';
import pq3DetailPet from './pictures/pq3_detail_pet.webp';
import pq3DetailWave from './pictures/pq3_detail_wave.webp';
import pq3Filter from './pictures/pq3_filter.webp';
import utilCheck from './pictures/util_check.webp';
import vanteriLogo from './pictures/vanteri_logo.webp';
import vanteriLogoDetail from './pictures/vanteri_logo_detail.webp';
import zr2Detail from './pictures/zr2_detail.webp';

/** Pictures that the product catalogue and the screens name by a text; a skin or a light adds its ending. */
const PICTURES: ReadonlyMap<string, PictureSource> = new Map([
  ['bulb_e14', { uri: bulbE14, width: 318, height: 600 }],
  ['bulb_e14_color', { uri: bulbE14Color, width: 318, height: 600 }],
  ['bulb_e27', { uri: bulbE27, width: 318, height: 600 }],
  ['bulb_e27_color', { uri: bulbE27Color, width: 318, height: 600 }],
  ['bulb_g95_vintage', { uri: bulbG95Vintage, width: 318, height: 600 }],
  ['bulb_gu10', { uri: bulbGu10, width: 318, height: 600 }],
  ['bulb_gu10_color', { uri: bulbGu10Color, width: 318, height: 600 }],
  ['drinu_detail', { uri: drinuDetail, width: 318, height: 600 }],
  ['led_strip', { uri: ledStrip, width: 640, height: 400 }],
  ['pq3_detail', { uri: pq3Detail, width: 400, height: 606 }],
  ['pq3_detail_leaf', { uri: pq3DetailLeaf, width: 400, height: 606 }],
  ['pq3_detail_light', { uri: pq3DetailLight, width: 480, height: 600 }],
  ['pq3_detail_pet', { uri: pq3DetailPet, width: 400, height: 606 }],
  ['pq3_detail_wave', { uri: pq3DetailWave, width: 400, height: 606 }],
  ['pq3_filter', { uri: pq3Filter, width: 480, height: 480 }],
  ['util_check', { uri: utilCheck, width: 24, height: 24 }],
  ['vanteri_logo', { uri: vanteriLogo, width: 80, height: 130 }],
  ['vanteri_logo_detail', { uri: vanteriLogoDetail, width: 220, height: 340 }],
  ['zr2_detail', { uri: zr2Detail, width: 600, height: 600 }],
]);

export const appPictureNames: readonly string[] = [...PICTURES.keys()];

export const getAppPicture = (name: string | undefined): PictureSource | undefined =>
  PICTURES.get(name ?? '');
