import { z } from 'zod';
import type { Cloud } from '../cloud.ts';
import type { Account, SettingsDocument } from '../cloudData.ts';

const records = z.array(z.looseObject({})).optional();

/** Removes the flag that marks a device as not saved in the cloud yet, because this request saves it. */
const withoutError = ({ onBoardingError: _, ...device }: Record<string, unknown>) => device;

/** Any part of the settings document. Unknown fields are dropped. */
export const SettingsChange = z.object({
  rooms: records,
  devices: z.array(z.looseObject({}).transform(withoutError)).optional(),
  deviceGroups: records,
  routines: records,
  timers: records,
  automations: records,
  configuration: z.looseObject({}).optional(),
});

/**
 * Merges published fields into the stored document. Fields that a phone leaves out stay as they are: phones don't
 * always send the automations, and they only send the Wi-Fi's name if they know it.
 */
export function mergeSettings(
  { data }: Cloud,
  account: Account,
  change: z.infer<typeof SettingsChange>,
): void {
  const { configuration, ...lists } = change;
  const newEntries = Object.entries(configuration ?? {}).filter(([name, value]) => name !== 'ssid' || value);
  const { settings } = account;
  data.change(() => {
    account.settings = {
      ...settings,
      ...lists,
      configuration: { ...settings.configuration, ...Object.fromEntries(newEntries) },
    } as SettingsDocument;
  });
}
