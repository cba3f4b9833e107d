/** The protocols over which a lamp can receive colours that follow music. `OFF` means that it ignores them. */
export const MusicSyncModes = { UDP: 'EXT_UDP', E131: 'EXT_E131', OFF: 'EXT_OFF' } as const;
export type MusicSyncMode = (typeof MusicSyncModes)[keyof typeof MusicSyncModes];

/** A device's `external` setting: where its colours come from while music plays. */
export interface ExternalConfig {
  mode: MusicSyncMode;
  /** The port on which the device receives colours. */
  port: number;
  /** The channel for E1.31 senders. */
  channel: number;
}

/** Modes that only newer apps know count as off. */
export const getMusicSyncMode = (external: ExternalConfig | undefined): MusicSyncMode =>
  Object.values(MusicSyncModes).find((mode) => mode === external?.mode) ?? MusicSyncModes.OFF;

export const defaultExternalConfig: ExternalConfig = { mode: MusicSyncModes.UDP, port: 65501, channel: 1 };
