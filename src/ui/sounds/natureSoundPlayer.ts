import type { NatureSound } from '#/core/appConfig/AppConfig';
import { getConfig } from '#/core/appSlice';
import { getSoundPath } from '#/core/downloadedFiles';
import { getState } from '#/core/store/storeAccess';
import { i18n } from '#/i18n/i18n';
import { PlayMode, soundPlayer, type Track } from '#/platform/soundPlayer';

const PREVIEW_MS = 5000;

/** Returns the text in the app's language, or "" if the sound has none. */
const getLocalText = (texts: Partial<Record<string, string>> | undefined): string =>
  texts?.[i18n.language || 'en'] ?? '';

export const getSoundTitle = ({ title }: NatureSound): string => getLocalText(title);

/** Returns the sound as it is in the current configuration, because an effect's copy may have an old address. */
const findLatest = (sound: NatureSound): NatureSound =>
  getConfig(getState()).natureSounds?.find(({ id }) => id === sound.id) ?? sound;

function convertNatureSoundToTrack(sound: NatureSound, playMode: PlayMode): Track {
  return {
    id: String(sound.id),
    url: getSoundPath(String(sound.id), true),
    remoteUrl: sound.soundURL,
    title: getSoundTitle(sound),
    artist: getLocalText(sound.arstiste),
    artwork: sound.thumbnailURL,
    playMode,
  };
}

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
    // If another sound has replaced this one in the meantime, it has to keep playing.
    if (soundPlayer.getState().activeTrack === track) reset();
    throw error;
  }
}

/** Runs an operation of the player, and returns whether it has succeeded. Errors are only logged. */
async function attempt(name: string, operation: () => unknown): Promise<boolean> {
  try {
    await operation();
    return true;
  } catch (error) {
    // It isn't an error if another sound has replaced this one, or the user has stopped it.
    if ((error as Error).name !== 'AbortError') console.log(`error-${name}`, error);
    return false;
  }
}

/** Plays nature sounds on the phone. Each sound replaces the one before. */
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
  /** Plays the sound for five seconds. Resolves to whether it has started. */
  startPreview: (sound: NatureSound): Promise<boolean> =>
    attempt('startPreview', async () => {
      await start(sound, PlayMode.Preview);
      previewEnd = setTimeout(natureSoundPlayer.stopPreview, PREVIEW_MS);
    }),
  /** Stops any sound, not only a preview. */
  stopPreview: (): Promise<boolean> => attempt('stopPreview', reset),
};
