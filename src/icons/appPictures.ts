import bulbE14 from './pictures/bulb_e14.webp';
import bulbE14Color from './pictures/bulb_e14_color.webp';
import bulbE27 from './pictures/bulb_e27.webp';
import bulbE27Color from './pictures/bulb_e27_color.webp';
import bulbG95Vintage from './pictures/bulb_g95_vintage.webp';
import bulbGu10 from './pictures/bulb_gu10.webp';
import bulbGu10Color from './pictures/bulb_gu10_color.webp';
import colorWheel from './pictures/color_wheel.webp';
import drinuDetail from './pictures/drinu_detail.webp';
import ledStrip from './pictures/led_strip.webp';
import pq3Detail from './pictures/pq3_detail.webp';
import pq3DetailLeaf from './pictures/pq3_detail_leaf.webp';
import pq3DetailLight from './pictures/pq3_detail_light.webp';
import pq3DetailPet from './pictures/pq3_detail_pet.webp';
import pq3DetailWave from './pictures/pq3_detail_wave.webp';
import pq3Filter from './pictures/pq3_filter.webp';
import utilCheck from './pictures/util_check.webp';
// Few homes have the LED shield with these logos, so `no-inline` keeps them out of the app's code.
import vanteriLogo from './pictures/vanteri_logo.webp?no-inline';
import vanteriLogoDetail from './pictures/vanteri_logo_detail.webp?no-inline';
import zr2Detail from './pictures/zr2_detail.webp';

/**
 * The app's pictures, by the names that the product catalogue and the screens use. For the purifier, screens add the
 * design of its printed case to the name, such as "_leaf", or "_light" for its light.
 */
const ADDRESSES: ReadonlyMap<string, string> = new Map([
  ['bulb_e14', bulbE14],
  ['bulb_e14_color', bulbE14Color],
  ['bulb_e27', bulbE27],
  ['bulb_e27_color', bulbE27Color],
  ['bulb_g95_vintage', bulbG95Vintage],
  ['bulb_gu10', bulbGu10],
  ['bulb_gu10_color', bulbGu10Color],
  ['color_wheel', colorWheel],
  ['drinu_detail', drinuDetail],
  ['led_strip', ledStrip],
  ['pq3_detail', pq3Detail],
  ['pq3_detail_leaf', pq3DetailLeaf],
  ['pq3_detail_light', pq3DetailLight],
  ['pq3_detail_pet', pq3DetailPet],
  ['pq3_detail_wave', pq3DetailWave],
  ['pq3_filter', pq3Filter],
  ['util_check', utilCheck],
  ['vanteri_logo', vanteriLogo],
  ['vanteri_logo_detail', vanteriLogoDetail],
  ['zr2_detail', zr2Detail],
]);

export const appPictureNames: readonly string[] = [...ADDRESSES.keys()];

/** Returns the source for an image view. It has no size, since a height would override the view's aspect ratio. */
export function getAppPicture(name: string | undefined): { uri: string } | undefined {
  const uri = ADDRESSES.get(name ?? '');
  return uri === undefined ? undefined : { uri };
}
