import type { TestHome } from '#/control/testing/openTestHome';
import { ProductIds } from '#/core/productIds';
import type { DeviceRecord } from '#/devices/devicesSlice';
import type { Effect } from '#/devices/effects/effect';
import { scenes } from '#/devices/effects/effectsSlice';

const findScene = (id: number): Effect => scenes.find((effect) => effect.id === id)!;

export const warmWhite = findScene(100);
/** A scenario for air purifiers. */
export const smoking = findScene(201);

/** The last firmware that needs two commands to play an effect: "put" to store it, and "start". */
export const OLD_FIRMWARE = 'V1.1.1.103';
const NEW_FIRMWARE = 'V1.1.1.310';

/** Adds a colour lamp that plays an effect with one command. */
export const addLamp = (home: TestHome, id: string, fields: Partial<DeviceRecord> = {}) =>
  home.addDevice(id, { productId: ProductIds.E27_RGB, firmwareVersion: NEW_FIRMWARE, ...fields });

const LONGER_THAN_ALL_TIMEOUTS = 25_000;

/** Lets time pass until the promise must have settled, and returns its result. */
export async function settle<T>(home: TestHome, result: Promise<T>): Promise<T> {
  await home.pass(LONGER_THAN_ALL_TIMEOUTS);
  return result;
}
