import { z } from 'zod';
import type { Cloud } from '../cloud.ts';
import type { Account, SettingsDocument } from '../cloudData.ts';

const records = z.array(z.looseObject({})).optional();

/** A device's mark that its phone has not reached the cloud; here the record has arrived. */
const withoutError = ({ onBoardingError: _, ...device }: Record<string, unknown>) => device;

/** Any part of the settings document. Fields that it does not know are dropped. */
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
 * Lays published fields over the stored document. What a phone leaves out stays: it names the
 * automations only now and then, and the Wi-Fi only when it knows one.
 */
export function mergeSettings(
  { data }: Cloud,
  account: Account,
  change: z.infer<typeof SettingsChange>,
): void {
  const { configuration, ...lists } = change;
  const news = Object.entries(configuration ?? {}).filter(([name, value]) => name !== 'ssid' || value);
  const { settings } = account;
  data.change(() => {
    account.settings = {
      ...settings,
      ...lists,
      configuration: { ...settings.configuration, ...Object.fromEntries(news) },
    } as SettingsDocument;
  });
}
