import { createAction, createSlice, type PayloadAction } from '@reduxjs/toolkit';
import type { RGBColor } from '#/core/colors/colors';
import type { StoreState } from '#/core/store/storeAccess';

/** Where automatic colours come from: the loudest frequency, or a rainbow at its place. */
export enum ColorModes {
  PARTY,
  ROMANTIC,
}

/** The lamps' mode for colours that come from outside. */
export const MUSIC_SYNC_DEFAULT_NETWORK_MODE = 'EXT_UDP';
export const MUSIC_SYNC_DEFAULT_NETWORK_HOST = '0.0.0.0';
export const MUSIC_SYNC_DEFAULT_NETWORK_PORT = 65_501;
export const MUSIC_SYNC_DEFAULT_NETWORK_CHANNEL = 1;
/** Bytes in a block of sound: 1024 samples of 16 bits. */
export const MUSIC_SYNC_BUFFER_SIZE = 2048;
/** Hertz. */
export const MUSIC_SYNC_DEFAULT_AUDIO_SAMPLE_RATE = 12_288;
export const MUSIC_SYNC_DEFAULT_AUDIO_BIT_RATE = 16;
/** Milliseconds between two colours for the lamps, and for the screens. */
export const MUSIC_SYNC_BROADCAST_THROTTLE_TIME = 20;
export const MUSIC_SYNC_UI_UPDATE_THROTTLE_TIME = 20;
export const MUSIC_SYNC_DEFAULT_AUDIO_STREAM_SENSITIVITY = 'high';

/** A block whose loudest frequency does not exceed this is silence. */
export const MusicSyncAudioStreamSensitivityValue = { low: 4, medium: 2.5, high: 0.25 } as const;
export type MusicSyncSensitivity = keyof typeof MusicSyncAudioStreamSensitivityValue;

/** Any other text, as from a newer app, counts as the default. */
export const toSensitivity = (text: string | undefined): MusicSyncSensitivity =>
  text !== undefined && Object.hasOwn(MusicSyncAudioStreamSensitivityValue, text)
    ? (text as MusicSyncSensitivity)
    : MUSIC_SYNC_DEFAULT_AUDIO_STREAM_SENSITIVITY;

export interface MusicSyncState {
  /** Sound is heard and becomes colours. */
  isActive: boolean;
  /** The user's master switch. */
  isEnabled: boolean;
  /** The app may use the microphone. */
  isSupported: boolean;
  skipWelcomeScreen: boolean;
  /** How the panel draws its wave. */
  displayStyle: 1 | 2;
  network: {
    broadcastMode: string;
    broadcastHost: string;
    /** Colours go to this UDP port, and the app's own socket is bound to it. */
    broadcastPort: number;
    broadcastChannel: number;
  };
  audioRecordingState: { recording: boolean; loaded: boolean; paused: boolean };
  audioStream: { sensitivity: MusicSyncSensitivity };
  /** 0 for automatic colours, else a colour of the app configuration. */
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

/** `setIsEnabled`, `updateNetworkState` and `updateAudioStreamSensitity` send the settings to the cloud. */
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
    /** For values that came from the cloud. */
    setCloudConfig: (state, { payload }: PayloadAction<CloudConfig>) => {
      state.isEnabled = payload.isEnabled;
      state.audioStream.sensitivity = payload.sensitivity;
      state.network.broadcastPort = payload.broadcastPort;
    },
    /** Whether the microphone may be used, and what the user has read, belong to the phone. */
    logOutReset: ({ isSupported, skipWelcomeScreen }) => ({
      ...initialState,
      isSupported,
      skipWelcomeScreen,
    }),
  },
});

export const musicSyncActions = musicSyncSlice.actions;

/** A colour for the lamps, up to twelve times a second; the level goes from 0.3 to 1. */
export const audioStreamSignal = createAction<RGBColor & { amplitudeValue: number }>('signal/audioStream');

/** Opens the socket for colours again, on the port that the store holds by then. */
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
