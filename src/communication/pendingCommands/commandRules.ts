import { ownEntry } from '#/core/ownEntry';
import { ageOf } from '#/core/time';
import { DeviceTypes } from '#/devices/products/deviceTypes';
import { getDeviceTypeId } from '#/devices/products/productConfigs/localConfigs';
import { VacuumCleanerWorkingModes } from '#/devices/vacuum';
import { connectionTimeouts } from '../connectionTimeouts';
import { CommandType, MessageType } from '../messages/commands';
import type { DeviceMessage } from '../messages/deviceMessage';

/** The values that a message sets. The keys are properties of the device's state, or slots for scripts. */
export type WantedValues = Record<string, unknown>;

export const isSlot = (name: string): boolean => name.startsWith('slot ');

/** The slot in which effects and scenarios play. */
export const SCENE_SLOT = 'slot 0';

/** Returns the values that a message sets. Undefined for messages that later ones can't replace, such as a reset. */
export function wantedValuesOf(message: DeviceMessage): WantedValues | undefined {
  const { type = MessageType.REQUEST, ts: _, ...wantedValues } = message;
  if (type === CommandType.ROUTINE) return message.id ? { [`slot ${message.id}`]: message } : undefined;
  const isWrite = type === MessageType.REQUEST && !message.action && Object.keys(wantedValues).length > 0;
  return isWrite ? wantedValues : undefined;
}

const DOCK = 'dock';
const sceneConflicts = ['mode', 'active_scene', 'status', 'run_mode', 'p_level'];

/** Pairs of conflicting properties. If a device receives both, only the later one takes effect. */
const conflicts: Readonly<Record<string, readonly string[]>> = {
  cleaning: ['direction'],
  [DOCK]: ['cleaning', 'direction'],
  color: ['temperature'],
  [SCENE_SLOT]: ['color', 'temperature', ...sceneConflicts],
};

/** A purifier's scenes control its fan and not its light, so they don't conflict with colours. */
const purifierConflicts: typeof conflicts = { ...conflicts, [SCENE_SLOT]: sceneConflicts };

/**
 * Treats the working mode that sends the vacuum to its dock as a property of its own, because it conflicts with
 * movements. The other modes only change how the vacuum cleans.
 */
const conflictName = (name: string, value: unknown): string =>
  name === 'workingmode' && value === VacuumCleanerWorkingModes.CHARGE_GO ? DOCK : name;

export type AreConflicting = (name: string, value: unknown, other: string, otherValue: unknown) => boolean;

const createConflictCheck =
  (table: typeof conflicts): AreConflicting =>
  (name, value, other, otherValue) => {
    const [one, two] = [conflictName(name, value), conflictName(other, otherValue)];
    return name === other || !!ownEntry(table, one)?.includes(two) || !!ownEntry(table, two)?.includes(one);
  };

const areConflictingOnPurifier = createConflictCheck(purifierConflicts);
const areConflicting = createConflictCheck(conflicts);

export const getConflictCheck = (productId: string | undefined): AreConflicting =>
  getDeviceTypeId(productId) === DeviceTypes.PQ3 ? areConflictingOnPurifier : areConflicting;

/** Values that stop a device. If such a command were lost, the device would run on until the user stops it by hand. */
const stops: WantedValues = { cleaning: 'off', beeping: 'off' };

export const isStop = (name: string, value: unknown): boolean =>
  value !== undefined && ownEntry(stops, name) === value;

/** How long a command is valid: the time that a request at home and one through the cloud may take together. */
export const commandLifetime = (): number =>
  connectionTimeouts.localRequest + connectionTimeouts.cloudRequest;

export const lifetimeOf = (name: string, value: unknown): number =>
  isStop(name, value) ? connectionTimeouts.stopLifetime : commandLifetime();

/** Whether a command has expired, because the user no longer expects it to be carried out. */
export const isExpired = (submittedAt: number, life = commandLifetime()): boolean =>
  ageOf(submittedAt) >= life;
