import { z } from 'zod';
import { warnS } from '#/core/logging/log';

const identSchema = z.object({
  unit_id: z.string().min(1),
  product_id: z.string(),
  fw_version: z.string(),
  fw_build: z.string(),
  /** A whole number. */
  hw_version: z.string(),
  manufacturer_id: z.string(),
});
/** How a new device describes itself. */
export type DeviceIdent = z.infer<typeof identSchema>;

const networkSchema = z.object({
  /** Over the device's own Wi-Fi the name is hexadecimal, over Bluetooth LE plain. */
  ssid: z.string(),
  /** The higher, the stronger. */
  rssi: z.number(),
});
/** A network that a new device hears. */
export type SeenNetwork = z.infer<typeof networkSchema>;

/** Devices also list what nobody can choose, such as a network that hides its name. */
export const networkListSchema = z.array(z.unknown()).transform((entries) =>
  entries.flatMap((entry): SeenNetwork[] => {
    const { data, error } = networkSchema.safeParse(entry);
    if (data) return [data];
    warnS('onboarding', 'malformed network', z.prettifyError(error));
    return [];
  }),
);

/** Over the device's own Wi-Fi. */
export const scanResultsSchema = z.object({
  type: z.string().includes('scan_wifi_results'),
  ident: identSchema,
  networks: networkListSchema.default([]),
});
export type ScanResults = z.infer<typeof scanResultsSchema>;

/** Over Bluetooth LE; a device that says nothing about itself is none that the app knows. */
export const identAnswerSchema = z.object({
  // Nobody needs to know the build.
  ident: identSchema.extend({ fw_build: z.string().catch('') }).optional(),
});

/** Where the device is in the home network: "not connected" while it is nowhere. */
export const addressAnswerSchema = z.object({ ip: z.ipv4().optional().catch(undefined) });
