import { z } from 'zod';

/** A place's rule for its clocks in POSIX form, such as "CET-1CEST,M3.5.0,M10.5.0/3"; "0" is plain UTC. */
export const Timezone = z.string().regex(/^(0$|(<[^>]+>|[A-Za-z]{3,})[+-]?\d)/);

/** A name or address alone: the device adds scheme and port itself. */
export const BackendHost = z.string().regex(/^[\w.-]+$/);

/** What every new device is told, over Wi-Fi as over Bluetooth. */
export const handOver = {
  backend_port: z.int().min(1).max(65_535),
  access_token: z.string().regex(/^[0-9a-f]{20}$/),
  aes_key: z.string().regex(/^[0-9a-f]{32}$/),
  timezone: Timezone,
};
