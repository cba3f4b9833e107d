import { createAction, createSlice, type PayloadAction } from '@reduxjs/toolkit';
import type { RGBColor } from '#/core/colors/colors';
import type { StoreState } from '#/core/store/storeAccess';

/**
 * How music sync turns the loudest frequency into a colour: directly as a hue (`PARTY`), or through a table of rainbow
 * colours (`ROMANTIC`).
 */
export enum ColorModes {
  PARTY,
  ROMANTIC,
}

/** The mode in which lamps take their colours from the network. */
export const MUSIC_SYNC_DEFAULT_NETWORK_MODE = 'EXT_UDP';
export const MUSIC_SYNC_DEFAULT_NETWORK_HOST = '0.0.0.0';
export const MUSIC_SYNC_DEFAULT_NETWORK_PORT = 65_501;
export const MUSIC_SYNC_DEFAULT_NETWORK_CHANNEL = 1;
/** The size of an audio block in bytes: 1024 samples of 16 bits. */
export const MUSIC_SYNC_BUFFER_SIZE = 2048;
/** In hertz. */
export const MUSIC_SYNC_DEFAULT_AUDIO_SAMPLE_RATE = 12_288;
export const MUSIC_SYNC_DEFAULT_AUDIO_BIT_RATE = 16;
/** The shortest time between two colours for the lamps, in milliseconds. */
export const MUSIC_SYNC_BROADCAST_THROTTLE_TIME = 20;
/** The shortest time between two colours on the screen, in milliseconds. */
export const MUSIC_SYNC_UI_UPDATE_THROTTLE_TIME = 20;
export const MUSIC_SYNC_DEFAULT_AUDIO_STREAM_SENSITIVITY = 'high';

/** A block of sound counts as silence if no frequency is louder than this. */
export const MusicSyncAudioStreamSensitivityValue = { low: 4, medium: 2.5, high: 0.25 } as const;
export type MusicSyncSensitivity = keyof typeof MusicSyncAudioStreamSensitivityValue;

/** Returns the sensitivity with this name, or the default for an unknown name, for example from a newer app. */
export const toSensitivity = (text: string | undefined): MusicSyncSensitivity =>
  text !== undefined && Object.hasOwn(MusicSyncAudioStreamSensitivityValue, text)
    ? (text as MusicSyncSensitivity)
    : MUSIC_SYNC_DEFAULT_AUDIO_STREAM_SENSITIVITY;

export interface MusicSyncState {
  /** Whether sound is recorded and turned into colours. */
  isActive: boolean;
  /** The user's main switch for music sync. */
  isEnabled: boolean;
  /** Whether the app may use the microphone. */
  isSupported: boolean;
  skipWelcomeScreen: boolean;
  /** The look of the wave in `MusicSyncCard`: bars with round ends (1) or square ends (2). */
  displayStyle: 1 | 2;
  network: {
    broadcastMode: string;
    broadcastHost: string;
    /** The UDP port that colours are sent to. The app's own socket is bound to the same port. */
    broadcastPort: number;
    broadcastChannel: number;
  };
  audioRecordingState: { recording: boolean; loaded: boolean; paused: boolean };
  audioStream: { sensitivity: MusicSyncSensitivity };
  /** The id of a colour in the app configuration, or 0 for automatic colours. */
  customColorId: number;
  colorMode: ColorModes;
}

declare module '#/core/store/storeAccess' {
  interface StoreState {
    musicSync: MusicSyncState;
  }
}

const initialState: MusicSyncState = {
  isActive: false,
  isEnabled: true,
  isSupported: false,
  skipWelcomeScreen: false,
  displayStyle: 1,
  network: {
    broadcastMode: MUSIC_SYNC_DEFAULT_NETWORK_MODE,
    broadcastHost: MUSIC_SYNC_DEFAULT_NETWORK_HOST,
    broadcastPort: MUSIC_SYNC_DEFAULT_NETWORK_PORT,
    broadcastChannel: MUSIC_SYNC_DEFAULT_NETWORK_CHANNEL,
  },
  audioRecordingState: { recording: false, loaded: false, paused: false },
  audioStream: { sensitivity: MUSIC_SYNC_DEFAULT_AUDIO_STREAM_SENSITIVITY },
  customColorId: 0,
  colorMode: ColorModes.PARTY,
};

interface CloudConfig {
  isEnabled: boolean;
  sensitivity: MusicSyncSensitivity;
  broadcastPort: number;
}

const isRunning = ({ isActive, isEnabled, isSupported }: MusicSyncState): boolean =>
  isActive && isEnabled && isSupported;

/** `setIsEnabled`, `updateNetworkState` and `updateAudioStreamSensitity` trigger an upload to the cloud. */
export const musicSyncSlice = createSlice({
  name: 'musicSync',
  initialState,
  reducers: {
    setIsActive: (state, { payload }: PayloadAction<boolean>) => {
      state.isActive = payload;
    },
    setIsEnabled: (state, { payload }: PayloadAction<boolean>) => {
      state.isEnabled = payload;
    },
    setIsSupported: (state, { payload }: PayloadAction<boolean>) => {
      state.isSupported = payload;
    },
    setCustomColor: (state, { payload }: PayloadAction<number>) => {
      state.customColorId = payload;
    },
    setColorMode: (state, { payload }: PayloadAction<ColorModes>) => {
      state.colorMode = payload;
    },
    setDisplayStyle: (state, { payload }: PayloadAction<1 | 2>) => {
      state.displayStyle = payload;
    },
    toggleDisplayState: (state) => {
      if (isRunning(state)) state.displayStyle = state.displayStyle === 1 ? 2 : 1;
    },
    toggleWelcomeScreenSkipState: (state) => {
      state.skipWelcomeScreen = !state.skipWelcomeScreen;
    },
    updateNetworkState: (state, { payload }: PayloadAction<Partial<MusicSyncState['network']>>) => {
      Object.assign(state.network, payload);
    },
    updateAudioRecordingState: (
      state,
      { payload }: PayloadAction<Partial<MusicSyncState['audioRecordingState']>>,
    ) => {
      Object.assign(state.audioRecordingState, payload);
    },
    updateAudioStreamSensitity: (state, { payload }: PayloadAction<MusicSyncSensitivity>) => {
      state.audioStream.sensitivity = payload;
    },
    setCloudConfig: (state, { payload }: PayloadAction<CloudConfig>) => {
      state.isEnabled = payload.isEnabled;
      state.audioStream.sensitivity = payload.sensitivity;
      state.network.broadcastPort = payload.broadcastPort;
    },
    /** Keeps the microphone permission and the choice to skip the welcome screen. Both belong to the phone. */
    logOutReset: ({ isSupported, skipWelcomeScreen }) => ({
      ...initialState,
      isSupported,
      skipWelcomeScreen,
    }),
  },
});

export const musicSyncActions = musicSyncSlice.actions;

/** A colour for the lamps, sent up to twelve times a second. `amplitudeValue` is the brightness, from 0.3 to 1. */
export const audioStreamSignal = createAction<RGBColor & { amplitudeValue: number }>('signal/audioStream');

/** Reopens the socket for colours, on the port in the store. The payload's `port` isn't used. */
export const audioStreamConfigSignal = createAction<{ port?: number }>('signal/audioStreamConfig');

type WithMusicSync = Pick<StoreState, 'musicSync'>;

export const getIsMusicActive = (state: WithMusicSync) => state.musicSync.isActive;
export const getIsMusicEnabled = (state: WithMusicSync) => state.musicSync.isEnabled;
export const getIsMusicSyncSupported = (state: WithMusicSync) => state.musicSync.isSupported;
export const getIsMusicActiveEnabledAndSupported = (state: WithMusicSync) => isRunning(state.musicSync);
export const getMusicSyncCustomColor = (state: WithMusicSync) => state.musicSync.customColorId;
export const getMusicSyncColorMode = (state: WithMusicSync) => state.musicSync.colorMode ?? ColorModes.PARTY;
export const getMusicSyncNetworkConfig = (state: WithMusicSync) => state.musicSync.network;
export const getMusicSyncBroadcastPort = (state: WithMusicSync) => state.musicSync.network.broadcastPort;
export const getMusicSyncAudioStreamSensitivity = (state: WithMusicSync) =>
  state.musicSync.audioStream.sensitivity;
export const getMusicSyncDisplayStyle = (state: WithMusicSync) => state.musicSync.displayStyle;
export const getWelcomeScreenSkipState = (state: WithMusicSync) => state.musicSync.skipWelcomeScreen;
