import { z } from 'zod';
import { nonNullable } from '#/core/lists';
import type { DeviceGroup } from '#/devices/deviceGroupsSlice';
import type { DeviceRecord } from '#/devices/devicesSlice';
import type { Room } from '#/devices/roomsSlice';
import type { Automation } from '#/devices/schedules/automation';
import type { Routine } from '#/devices/schedules/routinesSlice';
import type { Timer } from '#/devices/schedules/timersSlice';

/** What the account keeps of the app's settings. */
export interface CloudConfiguration {
  isAlexaLinked?: boolean;
  isVanteriBlackSkinUser?: boolean;
  /** Written always the same and never read. */
  locale?: string;
  /** The home Wi-Fi. */
  ssid?: string;
  music?: {
    isMusicSyncEnabled?: boolean;
    microphoneSensitivity?: string;
    broadcastPort?: number;
  };
}

/** The user's home in the cloud: one document for each account. */
export interface SettingsDocument {
  rooms: Room[];
  devices: DeviceRecord[];
  deviceGroups: DeviceGroup[];
  routines: Routine[];
  timers: Timer[];
  /** Absent where they were left out: the cloud then keeps those it has. */
  automations?: Automation[];
  configuration: CloudConfiguration;
}

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null;

/**
 * The records pass as they are, with fields that only newer apps know. One that does not say
 * which record it is could never be found again; the lists inside are there, if only empty, and
 * without the nulls that a phone leaves for devices it no longer found.
 */
const listOf = <R extends object>(key: keyof R & string, inside: (keyof R & string)[] = []) =>
  z.array(z.unknown()).transform((list) =>
    list.flatMap((record) => {
      if (!isRecord(record)) return [];
      const id = record[key];
      if (typeof id !== 'number' && (typeof id !== 'string' || id === '')) return [];
      const mended = inside.flatMap((field): [string, unknown[]][] => {
        const entries = record[field];
        if (!Array.isArray(entries)) return [[field, []]];
        return entries.includes(null) ? [[field, entries.filter(nonNullable)]] : [];
      });
      return (mended.length ? { ...record, ...Object.fromEntries(mended) } : record) as R;
    }),
  );

const configuration = z.looseObject({
  isAlexaLinked: z.boolean().optional().catch(undefined),
  isVanteriBlackSkinUser: z.boolean().optional().catch(undefined),
  ssid: z.string().optional().catch(undefined),
  music: z
    .looseObject({
      isMusicSyncEnabled: z.boolean().optional().catch(undefined),
      microphoneSensitivity: z.string().optional().catch(undefined),
      broadcastPort: z.number().int().min(1).max(65_535).optional().catch(undefined),
    })
    .optional()
    .catch(undefined),
});

const lists = {
  rooms: listOf<Room>('id', ['devices']),
  devices: listOf<DeviceRecord>('localDeviceId'),
  deviceGroups: listOf<DeviceGroup>('id', ['devices']),
  routines: listOf<Routine>('id', ['tasks', 'dayOfWeek']),
  timers: listOf<Timer>('id', ['tasks']),
  automations: listOf<Automation>('id', ['triggers', 'actions', 'conditions']),
};

/** Some fields of the document, as other phones publish them. */
export const settingsPartSchema = z.looseObject({ ...lists, configuration }).partial();
export type SettingsPart = Partial<SettingsDocument>;

/** The whole document. What a young account lacks reads as empty; anything but a document is refused. */
export const settingsDocumentSchema = z.looseObject({
  rooms: lists.rooms.default([]),
  deviceGroups: lists.deviceGroups.default([]),
  devices: lists.devices.default([]),
  routines: lists.routines.default([]),
  timers: lists.timers.default([]),
  automations: lists.automations.optional(),
  configuration: configuration.default({ locale: '' }),
});
