import { logS } from '#/core/logging/log';
import { getState } from '#/core/store/storeAccess';
import { type Throttled, throttle } from '#/core/throttle';
import {
  type audioStreamSignal,
  type ColorModes,
  getMusicSyncColorMode,
  MUSIC_SYNC_BROADCAST_THROTTLE_TIME,
  MUSIC_SYNC_UI_UPDATE_THROTTLE_TIME,
  MusicSyncAudioStreamSensitivityValue,
  type MusicSyncSensitivity,
} from '#/devices/effects/musicSyncSlice';
import { getAppState } from '#/platform/appState';
import { onMicrophoneEnd, onSoundBlock, startMicrophone, stopMicrophone } from '#/platform/microphone';
import { type AudioColor, createAudioWaveform, MusicSyncAudioWave } from './MusicSyncAudioWave';

type Broadcast = (color: Parameters<typeof audioStreamSignal>[0]) => void;
type Show = (color: AudioColor) => void;

const TAG = 'MusicSyncPublisher';
const MAX_RECORDING_MS = 3_600_000;
const RESTART_DELAY_MS = 1000;

/** The colour of the lamps during silence. */
const lowSignalColor = { red: 192, green: 0, blue: 32 };

/** Records sound, converts it to colours, and sends them to the lamps and the screens. */
class MusicSyncPublisher {
  #colorMode?: ColorModes;
  #wave = new MusicSyncAudioWave();
  #startedAt = 0;
  #broadcast?: Throttled<Parameters<Broadcast>>;
  #show?: Throttled<Parameters<Show>>;
  #onStopped?: () => void;
  #isListening = false;

  init(): void {
    if (this.#isListening) return;
    this.#isListening = true;
    onSoundBlock((block) => this.onData(block));
    onMicrophoneEnd(() => this.#onStopped?.());
  }

  /** Resolves to false if stopped before the recording began. `onStopped` is called if the microphone is lost later. */
  async startLiveStream(
    broadcast: Broadcast,
    sensitivity: MusicSyncSensitivity,
    onStopped: () => void,
  ): Promise<boolean> {
    this.#startedAt = Date.now();
    this.#colorMode = getMusicSyncColorMode(getState());
    this.#wave = new MusicSyncAudioWave(MusicSyncAudioStreamSensitivityValue[sensitivity]);
    const throttled = throttle(broadcast, MUSIC_SYNC_BROADCAST_THROTTLE_TIME);
    this.#broadcast = throttled;
    this.#onStopped = onStopped;
    await startMicrophone();
    return this.#broadcast === throttled;
  }

  /** Restarts the recording if it has been running for more than an hour. Called when the user returns to the app. */
  async refreshLiveStream(): Promise<void> {
    if (Date.now() - this.#startedAt <= MAX_RECORDING_MS) return;
    this.#startedAt = Date.now();
    await stopMicrophone();
    await new Promise((resolve) => setTimeout(resolve, RESTART_DELAY_MS));
    // Music Sync may have been stopped in the meantime.
    if (this.#broadcast) await startMicrophone();
  }

  async stopLiveStream(): Promise<true> {
    this.#broadcast?.cancel();
    this.#show?.cancel();
    this.#broadcast = undefined;
    this.#show = undefined;
    await stopMicrophone();
    return true;
  }

  onPublish(show: Show): void {
    this.#show = throttle(show, MUSIC_SYNC_UI_UPDATE_THROTTLE_TIME);
  }

  updateAudioStreamSensitivity(sensitivity: MusicSyncSensitivity): void {
    this.#wave.audioStreamSensitivity = MusicSyncAudioStreamSensitivityValue[sensitivity];
  }

  setColorMode(colorMode: ColorModes): void {
    this.#colorMode = colorMode;
  }

  onData(block: Uint8Array): void {
    try {
      const mode = this.#colorMode ?? getMusicSyncColorMode(getState());
      const color = this.#wave.update(createAudioWaveform(block), mode);
      if (!color.isEqualWithPrev) {
        this.#broadcast?.({
          amplitudeValue: Math.round(color.hueValue * 100) / 100,
          ...(color.lowSignal ? lowSignalColor : color.calculatedColor),
        });
      }
      if (getAppState() === 'active') this.#show?.({ ...color });
    } catch (error) {
      logS(TAG, 'Error generating audio color', error);
    }
  }
}

export const musicSyncPublisher = new MusicSyncPublisher();
