import { z } from 'zod';

/** A time zone in POSIX form, such as "CET-1CEST,M3.5.0,M10.5.0/3". "0" means UTC. */
export const Timezone = z.string().regex(/^(0$|(<[^>]+>|[A-Za-z]{3,})[+-]?\d)/);

/** A host name or address without scheme and port, which the device adds itself. */
export const BackendHost = z.string().regex(/^[\w.-]+$/);

/** The data that every new device receives during setup, both over Wi-Fi and Bluetooth. */
export const provisioningFields = {
  backend_port: z.int().min(1).max(65_535),
  access_token: z.string().regex(/^[0-9a-f]{20}$/),
  aes_key: z.string().regex(/^[0-9a-f]{32}$/),
  timezone: Timezone,
};
