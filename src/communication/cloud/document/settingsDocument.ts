import { z } from 'zod';
import { maybe } from '#/core/maybe';
import type { DeviceGroup } from '#/devices/deviceGroupsSlice';
import type { DeviceRecord } from '#/devices/devicesSlice';
import type { Room } from '#/devices/roomsSlice';
import type { Automation } from '#/devices/schedules/automation';
import type { Routine } from '#/devices/schedules/routinesSlice';
import type { Timer } from '#/devices/schedules/timersSlice';

/** The app's settings that are stored in the account. */
export interface CloudConfiguration {
  isAlexaLinked?: boolean;
  isVanteriBlackSkinUser?: boolean;
  /** Always has the same value, and is never read. */
  locale?: string;
  /** The name of the home Wi-Fi. */
  ssid?: string;
  music?: {
    isMusicSyncEnabled?: boolean;
    microphoneSensitivity?: string;
    broadcastPort?: number;
  };
  /** When each record was last changed (`changeTimes.ts`). */
  times?: unknown;
}

/** The user's home in the cloud: one document for each account. */
export interface SettingsDocument {
  /**
   * Like all lists here, this may be missing. If a saved document lacks a list, the cloud keeps the one that it has.
   */
  rooms?: Room[];
  devices?: DeviceRecord[];
  deviceGroups?: DeviceGroup[];
  routines?: Routine[];
  timers?: Timer[];
  automations?: Automation[];
  configuration: CloudConfiguration;
}

/** Some fields of the settings document, as other phones publish them. */
export type SettingsPart = Partial<SettingsDocument>;

const list = maybe(z.array(z.unknown()));

/** The schema of settings from the cloud or another phone. `settingsRecords.ts` validates the records in the lists. */
export const givenSettingsSchema = z.looseObject({
  rooms: list,
  devices: list,
  deviceGroups: list,
  routines: list,
  timers: list,
  automations: list,
  configuration: maybe(
    z.looseObject({
      isAlexaLinked: maybe(z.boolean()),
      isVanteriBlackSkinUser: maybe(z.boolean()),
      ssid: maybe(z.string()),
      music: maybe(
        z.looseObject({
          isMusicSyncEnabled: maybe(z.boolean()),
          microphoneSensitivity: maybe(z.string()),
          broadcastPort: maybe(z.number().int().min(1).max(65_535)),
        }),
      ),
    }),
  ),
});
