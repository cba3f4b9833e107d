import { z } from 'zod';
import { DevicePowerStatus } from '#/devices/products/deviceTypes';
import { SuctionPowerLevels, VacuumCleanerWorkingModes } from '#/devices/vacuum';
import { Cleaning, EntityType, MessageKeyForSiri, type ShortcutInfo } from './shortcutConfig';

const channel = z.int().min(0).max(255);
const percentage = z.number().min(0).max(100);
const suction = z.int().refine((level) => SuctionPowerLevels[level] !== undefined);
const workingMode = z.int().refine((mode) => VacuumCleanerWorkingModes[mode] !== undefined);

/** None, null and 0 all say that there is no second setting. */
const orNone = (schema: z.ZodType<number>) =>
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
    option: orNone(option),
  });

/** The shortcuts that do something. */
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

/** Other apps can add to what the voice service keeps: only what a device may be told passes. */
export const readShortcutInfo = (userInfo: unknown): SpokenShortcut | null =>
  schema.safeParse(userInfo).data ?? null;
