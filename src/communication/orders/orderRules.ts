import { ownEntry } from '#/core/ownEntry';
import { ageOf } from '#/core/time';
import { DeviceTypes } from '#/devices/products/deviceTypes';
import { getDeviceTypeId } from '#/devices/products/productConfigs/localConfigs';
import { VacuumCleanerWorkingModes } from '#/devices/vacuum';
import { connectionTimes } from '../connectionTimes';
import { CommandType, MessageType } from '../messages/commands';
import type { DeviceMessage } from '../messages/deviceMessage';

/** What a message asks for, by the name of what it decides: a key of the device's state, or a slot for scripts. */
export type WantedValues = Record<string, unknown>;

export const isSlot = (name: string): boolean => name.startsWith('slot ');

/** Effects and scenarios play in it. */
export const SCENE_SLOT = 'slot 0';

/** Nothing for messages that no later one replaces, such as a reset or a question. */
export function wantedValuesOf(message: DeviceMessage): WantedValues | undefined {
  const { type = MessageType.REQUEST, ts: _, ...wantedValues } = message;
  if (type === CommandType.ROUTINE) return message.id ? { [`slot ${message.id}`]: message } : undefined;
  const isWrite = type === MessageType.REQUEST && !message.action && Object.keys(wantedValues).length > 0;
  return isWrite ? wantedValues : undefined;
}

const DOCK = 'dock';
const sceneRivals = ['mode', 'active_scene', 'status', 'run_mode', 'p_level'];

/** Different names for the same thing: of each and those behind it, a device follows what it heard last. */
const rivals: Readonly<Record<string, readonly string[]>> = {
  cleaning: ['direction'],
  [DOCK]: ['cleaning', 'direction'],
  color: ['temperature'],
  [SCENE_SLOT]: ['color', 'temperature', ...sceneRivals],
};

/** Its scenes are its fan's, and leave its light alone. */
const purifierRivals: typeof rivals = { ...rivals, [SCENE_SLOT]: sceneRivals };

/** The other working modes only say how the vacuum cleans, and leave it where it is. */
const rivalName = (name: string, value: unknown): string =>
  name === 'workingmode' && value === VacuumCleanerWorkingModes.CHARGE_GO ? DOCK : name;

/** Whether two wanted values decide the same, so that the later one must win. */
export type AreRivals = (name: string, value: unknown, other: string, otherValue: unknown) => boolean;

const judgeBy =
  (table: typeof rivals): AreRivals =>
  (name, value, other, otherValue) => {
    const [one, two] = [rivalName(name, value), rivalName(other, otherValue)];
    return name === other || !!ownEntry(table, one)?.includes(two) || !!ownEntry(table, two)?.includes(one);
  };

const ofPurifier = judgeBy(purifierRivals);
const ofOthers = judgeBy(rivals);

export const rivalryOf = (productId: string | undefined): AreRivals =>
  getDeviceTypeId(productId) === DeviceTypes.PQ3 ? ofPurifier : ofOthers;

/** What ends something that would go on until somebody comes running. */
const stops: WantedValues = { cleaning: 'off', beeping: 'off' };

export const isStop = (name: string, value: unknown): boolean =>
  value !== undefined && ownEntry(stops, name) === value;

/** So long a request at home and one through the cloud may take together. */
export const lifeOfOrder = (): number => connectionTimes.localRequest + connectionTimes.cloudRequest;

export const lifeOf = (name: string, value: unknown): number =>
  isStop(name, value) ? connectionTimes.outOfReach : lifeOfOrder();

/** Whether nobody expects any more that an order of that moment is carried out. */
export const isTooOld = (givenAt: number, life = lifeOfOrder()): boolean => ageOf(givenAt) >= life;
