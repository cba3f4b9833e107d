/*
 * Builds the table of configurations that the app falls back on, and answers lookups by product id
 * from it. Each row holds what differs between products, and the rest comes from its product line
 * and from constants. The table is built once, when the module loads. The spread of a line is
 * shallow, so products of one line share the same trait and widget arrays, and changing one
 * product's array would change the others too. Record ids can repeat between rows, so only the
 * product id identifies a configuration.
 */
import { ownEntry } from '#/core/ownEntry';
import { ProductIds } from '../../../core/productIds';
import { DeviceTypes } from '../deviceTypes';
import type { ProductConfig } from '../productConfig';
import { productLines as lines, type ProductLine } from './productLines';

/** A complete product configuration, as the cloud returns it. */
export type LocalConfig = ProductConfig & ProductLine;

/**
 * A plain string, as `DeviceTypes` has no entry for it. `isLight` is therefore false for these
 * products.
 */
const drinu = 'drinu';
/** The LED strip with separate pixels. It isn't in `ProductIds`. */
const PIXEL_STRIP_DEV = '@tovra.lighting.tr-vqmx5.rgbcwic-dev';

/**
 * The order of the columns matters. Product id, device type and record id are all strings, so the
 * compiler accepts them swapped. The product id becomes the key in `localConfigs`; if two rows had
 * the same one, the later row would win.
 */
type Row = [
  productId: string,
  deviceTypeId: string,
  configVersion: number,
  line: ProductLine,
  /** The record's id in the cloud. */
  id: string,
];

// biome-ignore format: one product per row
const rows: Row[] = [
  [ProductIds.ZR2, DeviceTypes.ZR2, 5, lines.vacuum, 'ef842016-8e8d-42ba-8c96-a95c44195069'],
  [ProductIds.ZR2_DEV, DeviceTypes.ZR2, 5, lines.vacuum, '0b5f2c31-e009-4c6e-8141-7e90ba297025'],
  [ProductIds.ZR2_DEV_EVK, DeviceTypes.ZR2, 5, lines.vacuum, 'ef842016-8e8d-42ba-8c96-a95c44195069'],
  [ProductIds.E27, DeviceTypes.LIGHT, 9, lines.whiteLamp, '657c2e18-1494-4102-a0dd-52e471c8e76c'],
  [ProductIds.E27_DEV, DeviceTypes.LIGHT, 9, lines.whiteLamp, '2fa27555-4126-4fa9-bc63-b28046b08299'],
  [ProductIds.E27_RGB, DeviceTypes.LIGHT, 16, lines.colorLampE27, 'e967d76f-d987-452a-bcf3-e50e8ab5e5aa'],
  [ProductIds.E27_RGB_DEV, DeviceTypes.LIGHT, 16, lines.colorLampE27, '6b7c89e2-8c74-4e41-81e0-ee2253476ee4'],
  [ProductIds.GU10, DeviceTypes.LIGHT, 9, lines.whiteLamp, '98e65782-fc72-4f8b-9372-315c23ef9f36'],
  [ProductIds.GU10_DEV, DeviceTypes.LIGHT, 9, lines.whiteLamp, 'dfa77448-0d9e-41ea-b02b-bf67c034b249'],
  [ProductIds.GU10_RGB, DeviceTypes.LIGHT, 6, lines.colorLampGU10, '16550a2e-5b56-4031-828e-a2d759f99aef'],
  [ProductIds.GU10_RGB_DEV, DeviceTypes.LIGHT, 6, lines.colorLampGU10, 'db2f26c0-7b7b-4ef6-98c0-46eb2f6a9021'],
  [ProductIds.E14, DeviceTypes.LIGHT, 10, lines.whiteLamp, '0cc5afa9-7bb7-4ba1-a32d-5700ba0ec792'],
  [ProductIds.E14_DEV, DeviceTypes.LIGHT, 10, lines.whiteLamp, 'b903f7e9-daba-4851-ac04-f8d8dc848395'],
  [ProductIds.E14_RGB, DeviceTypes.LIGHT, 6, lines.colorLampE14, 'ed94b3af-1134-41e1-94dc-6fd9174676ab'],
  [ProductIds.E14_RGB_DEV, DeviceTypes.LIGHT, 6, lines.colorLampE14, '8d118b48-7179-4600-b114-79d869b75f55'],
  [ProductIds.G95, DeviceTypes.LIGHT, 10, lines.whiteGlobe, '4003b0c4-5456-4d17-a410-6699463927c5'],
  [ProductIds.G95_DEV, DeviceTypes.LIGHT, 10, lines.whiteGlobe, 'fa80491c-30ad-4c3e-97ce-9c6b9a999d55'],
  [ProductIds.LED_STRIP_RGBCW, DeviceTypes.LIGHT, 6, lines.strip, '745e169c-e382-4cbe-9990-26f792541a13'],
  [ProductIds.LED_STRIP_RGBCW_DEV, DeviceTypes.LIGHT, 6, lines.strip, '41355738-b5ab-44d0-b366-8ef5c3780aa2'],
  [PIXEL_STRIP_DEV, DeviceTypes.LIGHT, 5, lines.pixelStrip, '6b235b09-ae5b-4325-9915-a3ad9cf34ba7'],
  [ProductIds.VANTERI_BLACK_SHIELD, DeviceTypes.LIGHT, 5, lines.shield, '98164f23-d03e-4e87-8ff1-7e6770d45591'],
  [ProductIds.VANTERI_BLACK_SHIELD_DEV, DeviceTypes.LIGHT, 5, lines.shield, '1532452e-26de-4445-a19c-651d6acf8beb'],
  [ProductIds.VANTERI_BLACK_SHIELD_DEV2, DeviceTypes.LIGHT, 5, lines.shield, '98164f23-d03e-4e87-8ff1-7e6770d45591'],
  [ProductIds.W600, DeviceTypes.LIGHT, 1, lines.kitLamp, '9d72b295-debf-4a54-b77f-73afe5703f8d'],
  [ProductIds.AIR_PUVRA_DEV, DeviceTypes.PQ3, 8, lines.purifier, 'cadde018-5618-4d6b-94f6-17beb5b8cbcc'],
  [ProductIds.AIR_PUVRA_DEV_1, DeviceTypes.PQ3, 8, lines.purifier, 'faf3aa3f-2029-4b78-9101-8031e44b6f33'],
  [ProductIds.AIR_PUVRA, DeviceTypes.PQ3, 8, lines.purifier, '33698e51-f851-4bb6-97b5-0e22d7c778a2'],
  [ProductIds.PET_WATER_FOUNTAIN, drinu, 1, lines.fountain, '44674024-af8b-40ae-8fad-e60300aa4a5b'],
  [ProductIds.PET_WATER_FOUNTAIN_DEV, drinu, 1, lines.fountain, 'b9754836-6c3c-49fc-ba40-d81ea4538f81'],
];

/**
 * Both `createdAt` and `updatedAt` get this fixed time, so the built-in records don't change from
 * one start to the next.
 */
const recordedAt = '2025-07-01T00:00:00.000Z';

/** The configurations that come with the app. Used if the cloud can't be reached. */
export const localConfigs: Readonly<Record<string, LocalConfig>> = Object.fromEntries(
  rows.map(([productId, deviceTypeId, configVersion, line, id]) => [
    productId,
    {
      id,
      createdAt: recordedAt,
      updatedAt: recordedAt,
      schemaVersion: 1,
      productId,
      configVersion,
      brandId: 'pelmora',
      deviceTypeId,
      transport: { type: 'mqtt', topic: 'v1/devices/me/attributes', msg_type: 'json-payload' },
      ...line,
    },
  ]),
);

/**
 * Undefined for an id that isn't in the table. Callers rely on that for their next fallback:
 * `updateConfig` goes on to the record stored before, then to an error record. `ownEntry` keeps
 * inherited names such as "constructor" from counting as products.
 */
export const getLocalConfigByProductId = (productId: string | null | undefined): LocalConfig | undefined =>
  ownEntry(localConfigs, productId);

/**
 * Returns a product's device type, as built into this version of the app. A configuration from the cloud never changes
 * it. Undefined for newer products.
 */
export const getDeviceTypeId = (productId: string | null | undefined): string | undefined =>
  getLocalConfigByProductId(productId)?.deviceTypeId;

/**
 * False for a lamp that isn't in the table, even if a stored configuration from the cloud gives
 * its type as "light". `getDeviceTypeByProductId` reads that stored type.
 */
export const isLight = (device: { productId: string }): boolean =>
  getDeviceTypeId(device.productId) === DeviceTypes.LIGHT;
