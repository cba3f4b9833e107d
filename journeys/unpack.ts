import type { Home } from '../simulated-home/home.ts';

/** Adds a device that has to be set up. Its own Wi-Fi has a strong signal, as if it was next to the phone. */
export const unpack = (home: Home, name: string, productId: string) =>
  home.unpack({ name, productId, hardwareRevision: '3', firmwareVersion: 'V1.1.1.700', level: -40 });
