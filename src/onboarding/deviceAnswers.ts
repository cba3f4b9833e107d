import { z } from 'zod';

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

/** Over the device's own Wi-Fi. */
export const scanResultsSchema = z.object({
  type: z.string().includes('scan_wifi_results'),
  ident: identSchema,
  networks: z.array(networkSchema).default([]),
});
export type ScanResults = z.infer<typeof scanResultsSchema>;

/** Over Bluetooth LE; a device that says nothing about itself is none that the app knows. */
export const identAnswerSchema = z.object({ ident: identSchema.optional() });

/** Where the device is in the home network: "not connected" while it is nowhere. */
export const addressAnswerSchema = z.object({ ip: z.ipv4().optional().catch(undefined) });
