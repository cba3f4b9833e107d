/** What a lamp listens to besides the app's commands. */
export const MusicSyncModes = { UDP: 'EXT_UDP', E131: 'EXT_E131', OFF: 'EXT_OFF' } as const;
export type MusicSyncMode = (typeof MusicSyncModes)[keyof typeof MusicSyncModes];

/** The value of a device's external trait: where its colours come from while music plays. */
export interface ExternalConfig {
  mode: MusicSyncMode;
  /** On which the device takes the colours. */
  port: number;
  /** Of E1.31 senders. */
  channel: number;
}

/** How the device follows music, as far as this app knows: newer ones may have more ways. */
export const getMusicSyncMode = (external: ExternalConfig | undefined): MusicSyncMode =>
  Object.values(MusicSyncModes).find((mode) => mode === external?.mode) ?? MusicSyncModes.OFF;

export const defaultExternalConfig: ExternalConfig = { mode: MusicSyncModes.UDP, port: 65501, channel: 1 };
