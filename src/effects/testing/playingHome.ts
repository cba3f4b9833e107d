import type { TestDevice, TestHome } from '#/control/testing/openTestHome';
import { ProductIds } from '#/core/productIds';
import type { DeviceRecord } from '#/devices/devicesSlice';
import type { Effect } from '#/devices/effects/effect';
import { scenes } from '#/devices/effects/effectsSlice';
import { FULL, lampStep, REPEAT } from '#/devices/testing/scripts';

const findScene = (id: number): Effect => scenes.find((effect) => effect.id === id)!;

/** An effect for lamps. */
export const warmWhite = findScene(100);
/** The command that makes a lamp play `warmWhite`. */
export const PLAY_WARM_WHITE = {
  type: 'routine',
  action: 'routine_run',
  id: '0',
  scene: '100',
  commands: lampStep({ warmWhite: FULL, fade: 500, wait: 1000 }) + REPEAT,
};
/** A scene for air purifiers. */
export const smoking = findScene(201);

/** Adds a colour lamp that plays an effect with one command, "routine_run". */
export const addLamp = (home: TestHome, id: string, fields: Partial<DeviceRecord> = {}) =>
  home.addDevice(id, { productId: ProductIds.E27_RGB, firmwareVersion: 'V1.1.1.310', ...fields });

/** Adds a colour lamp that needs two commands to play an effect: "put" to store it, and "start". */
export const addOldLamp = (home: TestHome, id: string) =>
  addLamp(home, id, { firmwareVersion: 'V1.1.1.103' });

/**
 * Returns the requests with which the app has fetched a device's state. They are the only calls of `request`, while
 * `received` lists the commands.
 */
export const stateRequestsTo = ({ request }: TestDevice) => request.mock.calls;

const LONGER_THAN_ALL_TIMEOUTS = 25_000;

/** Lets time pass until the promise must have settled, and returns its result. */
export async function waitForAnswerOrTimeout<T>(home: TestHome, result: Promise<T>): Promise<T> {
  await home.pass(LONGER_THAN_ALL_TIMEOUTS);
  return result;
}
