/*
 * Maps product ids to what a simulated device of that kind needs: its behaviour, its first state
 * and its manufacturer. Behaviours and states come from the modules of the device kinds, and this
 * table joins them. Other code looks products up by id through the two functions at the end.
 */
import type { DeviceState } from '../cloud/deviceLinks.ts';
import { airPurifier, airPurifierState } from './airPurifier.ts';
import type { Behaviour } from './behaviour.ts';
import {
  colorLamp,
  colorLampState,
  lampState,
  ledShield,
  ledShieldState,
  ledStrip,
  whiteLamp,
} from './lamp.ts';
import { petFountain, petFountainState } from './petFountain.ts';
import { robotVacuum, robotVacuumState } from './robotVacuum.ts';

export interface Product {
  behaviour: Behaviour;
  /** The state that a new device reports. */
  state: DeviceState;
  manufacturerId: string;
  /** Records that have their own REST paths below "device/". */
  records?: readonly string[];
}

const MAKER = '983395f9-2877-497e-950b-c8a952066001';
const PARTNER = '7a3bafa3-0454-4b05-afd9-135c0c0fc458';
const VACUUM_MAKER = '29384439-01e8-4354-b74b-12a74d2b791c';

/**
 * Several ids share this one object and its state, so neither may be changed in place for a single
 * device.
 */
const white: Product = { behaviour: whiteLamp, state: lampState, manufacturerId: MAKER };
/**
 * The LED strip spreads this product and replaces only the behaviour, so it starts in the same
 * state as a colour bulb.
 */
const color: Product = { behaviour: colorLamp, state: colorLampState, manufacturerId: MAKER };

const products: Readonly<Record<string, Product>> = {
  '@tovra.lighting.cw-ww.e27': white,
  '@tovra.lighting.cw-ww.gu10': white,
  '@tovra.lighting.cw-ww.e14': white,
  '@tovra.lighting.cw-ww.g95': white,
  '@tovra.lighting.rgb-cw-ww.e27': color,
  '@tovra.lighting.rgb-cw-ww.gu10': color,
  '@tovra.lighting.rgb-cw-ww.e14': color,
  '@tovra.lighting.tr-vqmx5.rgbcw': { ...color, behaviour: ledStrip },
  '@pmr.vanteri.black.ledshield.rgb': {
    behaviour: ledShield,
    state: ledShieldState,
    manufacturerId: PARTNER,
  },
  '@tovra.cleaning.airpurifier1': {
    behaviour: airPurifier,
    state: airPurifierState,
    manufacturerId: MAKER,
  },
  '@tovra.drinu': {
    behaviour: petFountain,
    state: petFountainState,
    manufacturerId: MAKER,
    records: ['state', 'settings', 'error_log', 'timer', 'control', 'calibration', 'mcu_upgrade'],
  },
  '@tovra.cleaning.zr2': {
    behaviour: robotVacuum,
    state: robotVacuumState,
    manufacturerId: VACUUM_MAKER,
  },
};

/**
 * Counts only the table's own keys, so an inherited name such as "toString" is no product.
 */
export const isProduct = (productId: string): boolean => Object.hasOwn(products, productId);

export function findProduct(productId: string): Product {
  const product = products[productId];
  // Callers get a product or an exception, never undefined. The message lists the known ids, which
  // helps with a mistyped one.
  if (!product) throw new Error(`No product "${productId}". Products: ${Object.keys(products).join(', ')}`);
  return product;
}
