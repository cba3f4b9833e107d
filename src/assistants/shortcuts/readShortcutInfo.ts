import { z } from 'zod';
import { DevicePowerStatus } from '#/devices/products/deviceTypes';
import { SuctionPowerLevels, VacuumCleanerWorkingModes } from '#/devices/vacuum';
import { Cleaning, EntityType, MessageKeyForSiri, type ShortcutInfo } from './shortcutConfig';

const channel = z.int().min(0).max(255);
const percentage = z.number().min(0).max(100);
const suction = z.int().refine((level) => SuctionPowerLevels[level] !== undefined);
const workingMode = z.int().refine((mode) => VacuumCleanerWorkingModes[mode] !== undefined);

/** The second setting of a shortcut, such as a lamp's brightness. Null and 0 are read as missing. */
const optionalSetting = (schema: z.ZodType<number>) =>
  z
    .union([z.literal(0), schema])
    .nullish()
    .transform((option) => option || undefined);

const shortcutOf = <Key extends MessageKeyForSiri>(
  msgKey: Key,
  value: z.ZodType,
  option: z.ZodType<number> = z.number(),
) =>
  z.object({
    id: z.string().min(1),
    entityType: z.enum(EntityType),
    msgKey: z.literal(msgKey),
    value,
    option: optionalSetting(option),
  });

const schema = z.discriminatedUnion('msgKey', [
  shortcutOf(MessageKeyForSiri.status, z.enum([DevicePowerStatus.ON, DevicePowerStatus.OFF]), percentage),
  shortcutOf(MessageKeyForSiri.scene, z.int(), percentage),
  shortcutOf(MessageKeyForSiri.color, z.object({ red: channel, green: channel, blue: channel }), percentage),
  shortcutOf(MessageKeyForSiri.temperature, z.number().positive(), percentage),
  shortcutOf(MessageKeyForSiri.cleaning, z.enum(Cleaning)),
  shortcutOf(MessageKeyForSiri.workingmode, workingMode, suction),
  shortcutOf(MessageKeyForSiri.suction, suction),
  shortcutOf(MessageKeyForSiri.runningmode, z.int().min(0).max(3), z.int().min(1).max(3)),
]);

export type SpokenShortcut = ShortcutInfo & { id: string; entityType: EntityType };

/**
 * Validates the data of a spoken shortcut, which another app may have added to the voice service. Returns null if the
 * data is invalid.
 */
export const readShortcutInfo = (userInfo: unknown): SpokenShortcut | null =>
  schema.safeParse(userInfo).data ?? null;
