import { z } from 'zod';
import { maybe } from '#/core/maybe';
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
  /** When everything was changed (`changeTimes.ts`). */
  times?: unknown;
}

/** The user's home in the cloud: one document for each account. */
export interface SettingsDocument {
  /** A list that is absent is not known to be empty: whoever writes it keeps the one that is there. */
  rooms?: Room[];
  devices?: DeviceRecord[];
  deviceGroups?: DeviceGroup[];
  routines?: Routine[];
  timers?: Timer[];
  automations?: Automation[];
  configuration: CloudConfiguration;
}

/** Some fields of the document, as other phones publish them. */
export type SettingsPart = Partial<SettingsDocument>;

const list = maybe(z.array(z.unknown()));

/** What the cloud and other phones send; the records in the lists are read one by one. */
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
