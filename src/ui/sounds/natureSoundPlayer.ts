import type { NatureSound } from '#/core/appConfig/AppConfig';
import { getConfig } from '#/core/appSlice';
import { getSoundPath } from '#/core/downloadedFiles';
import { getState } from '#/core/store/storeAccess';
import { i18n } from '#/i18n/i18n';
import { PlayMode, soundPlayer, type Track } from '#/platform/soundPlayer';

const PREVIEW_MS = 5000;

/** In the language of the app; empty where a sound has no text in it. */
const textOf = (texts: Partial<Record<string, string>> | undefined): string =>
  texts?.[i18n.language || 'en'] ?? '';

export const getSoundTitle = ({ title }: NatureSound): string => textOf(title);

/** An effect keeps its sound as it once was; where it lies now, the configuration knows. */
const findLatest = (sound: NatureSound): NatureSound =>
  getConfig(getState()).natureSounds?.find(({ id }) => id === sound.id) ?? sound;

function convertNatureSoundToTrack(sound: NatureSound, playMode: PlayMode): Track {
  return {
    id: String(sound.id),
    url: getSoundPath(String(sound.id), true),
    remoteUrl: sound.soundURL,
    title: getSoundTitle(sound),
    artist: textOf(sound.arstiste),
    artwork: sound.thumbnailURL,
    playMode,
  };
}

/** Of the one preview that there can be. */
let previewEnd: ReturnType<typeof setTimeout> | undefined;

function reset(): void {
  clearTimeout(previewEnd);
  soundPlayer.reset();
}

async function start(sound: NatureSound, playMode: PlayMode): Promise<void> {
  reset();
  const track = convertNatureSoundToTrack(findLatest(sound), playMode);
  soundPlayer.add(track);
  try {
    await soundPlayer.play();
  } catch (error) {
    // Another one may have taken its place by now, and goes on.
    if (soundPlayer.getState().activeTrack === track) reset();
    throw error;
  }
}

/** Runs an operation of the player and answers whether it worked. Nobody is told but developers. */
async function attempt(name: string, operation: () => unknown): Promise<boolean> {
  try {
    await operation();
    return true;
  } catch (error) {
    // A sound that another one has replaced, or the user has stopped, is no fault.
    if ((error as Error).name !== 'AbortError') console.log(`error-${name}`, error);
    return false;
  }
}

/** Nature sounds on the phone's player. Each replaces the one before. */
export const natureSoundPlayer = {
  async startPlayback(sound: NatureSound): Promise<void> {
    await attempt('startPlayback', () => start(sound, PlayMode.Normal));
  },
  async pausePlayback(): Promise<void> {
    await attempt('pausePlayback', soundPlayer.pause);
  },
  async resumePlayback(): Promise<void> {
    await attempt('resumePlayback', soundPlayer.play);
  },
  async stopPlayback(): Promise<void> {
    await attempt('stopPlayback', reset);
  },
  /** Plays the sound for five seconds; answers whether it began. */
  startPreview: (sound: NatureSound): Promise<boolean> =>
    attempt('startPreview', async () => {
      await start(sound, PlayMode.Preview);
      previewEnd = setTimeout(natureSoundPlayer.stopPreview, PREVIEW_MS);
    }),
  /** Stops whatever plays. */
  stopPreview: (): Promise<boolean> => attempt('stopPreview', reset),
};
