import { z } from 'zod';
import { warnS } from '#/core/logging/log';

const identSchema = z.object({
  unit_id: z.string().min(1),
  product_id: z.string(),
  fw_version: z.string(),
  fw_build: z.string(),
  /** A whole number, as text. */
  hw_version: z.string(),
  manufacturer_id: z.string(),
});
export type DeviceIdent = z.infer<typeof identSchema>;

const networkSchema = z.object({
  /** The name, in hexadecimal over the device's own Wi-Fi, and as plain text over Bluetooth LE. */
  ssid: z.string(),
  /** The signal strength. Higher values are stronger. */
  rssi: z.number(),
});
/** A network in range of a new device. */
export type SeenNetwork = z.infer<typeof networkSchema>;

/** Removes invalid entries. Devices also list networks that users can't choose, for example if the name is hidden. */
export const networkListSchema = z.array(z.unknown()).transform((entries) =>
  entries.flatMap((entry): SeenNetwork[] => {
    const { data, error } = networkSchema.safeParse(entry);
    if (data) return [data];
    warnS('onboarding', 'malformed network', z.prettifyError(error));
    return [];
  }),
);

/** A new device's answer to a network scan over its own Wi-Fi. The answer also identifies the device. */
export const scanResultsSchema = z.object({
  type: z.string().includes('scan_wifi_results'),
  ident: identSchema,
  networks: networkListSchema.default([]),
});
export type ScanResults = z.infer<typeof scanResultsSchema>;

/**
 * A new device's answer over Bluetooth LE when it is asked to identify itself. Without `ident`, the device counts as
 * unsupported.
 */
export const identAnswerSchema = z.object({
  // The app doesn't use `fw_build`, so an answer without it is accepted.
  ident: identSchema.extend({ fw_build: z.string().catch('') }).optional(),
});

/**
 * The device's address in the home network. If it has none yet, it sends "not connected", which is read as undefined.
 */
export const addressAnswerSchema = z.object({ ip: z.ipv4().optional().catch(undefined) });
