import { createEmitter } from './emitter';

export const PlayMode = { Normal: 'normal', Preview: 'preview' } as const;
export type PlayMode = (typeof PlayMode)[keyof typeof PlayMode];

export interface Track {
  id: string;
  url: string;
  /** Played if the sound at `url` can't be loaded. */
  remoteUrl?: string;
  title: string;
  artist?: string;
  artwork?: string;
  playMode: PlayMode;
}

interface PlayerState {
  /** Stays set while the sound is paused. */
  activeTrack: Track | null;
  isPlaying: boolean;
}

let state: PlayerState = { activeTrack: null, isPlaying: false };
const changes = createEmitter<[]>();

function update(change: Partial<PlayerState>): void {
  state = { ...state, ...change };
  changes.emit();
}

let audio: HTMLAudioElement | undefined;

function getAudio(): HTMLAudioElement {
  if (audio) return audio;
  audio = new Audio();
  audio.loop = true;
  for (const event of ['playing', 'pause', 'emptied', 'error']) {
    const isPlaying = event === 'playing';
    audio.addEventListener(event, () => state.isPlaying !== isPlaying && update({ isPlaying }));
  }
  return audio;
}

/** Returns an hour of the sound, so that it rarely restarts: browsers leave a gap of a tenth of a second each time. */
async function loadHour(url: string): Promise<Blob> {
  const minute = await (await fetch(url)).blob();
  return new Blob(Array(60).fill(minute), { type: minute.type });
}

/** The phone's only sound player. It has one sound at a time, and repeats it. */
export const soundPlayer = {
  getState: () => state,
  onChange: changes.listen,

  /** Lets the phone's own media controls stop the sound, not only pause it. */
  async setup(): Promise<void> {
    navigator.mediaSession?.setActionHandler('stop', () => soundPlayer.reset());
  },

  /** Stops the sound and removes it. */
  reset(): void {
    if (audio) URL.revokeObjectURL(audio.src);
    audio?.removeAttribute('src');
    audio?.load();
    update({ activeTrack: null, isPlaying: false });
  },

  add(track: Track): void {
    // Removes the old sound, so that `play` loads the new one.
    getAudio().removeAttribute('src');
    update({ activeTrack: track });
    if (!navigator.mediaSession) return;
    const { title, artist, artwork } = track;
    const pictures = artwork ? [{ src: artwork }] : [];
    navigator.mediaSession.metadata = new MediaMetadata({ title, artist, artwork: pictures });
  },

  /** Resolves when the sound is playing. Throws if it can't be played, or if another sound has replaced it. */
  async play(): Promise<void> {
    const { activeTrack } = state;
    if (!activeTrack) return;
    const player = getAudio();
    try {
      if (!player.src) {
        const hour = await loadHour(activeTrack.url);
        if (state.activeTrack !== activeTrack)
          throw new DOMException('Another sound was chosen', 'AbortError');
        player.src = URL.createObjectURL(hour);
      }
      await player.play();
    } catch (error) {
      const isCurrent = state.activeTrack === activeTrack && (error as Error).name !== 'AbortError';
      if (!isCurrent || !activeTrack.remoteUrl) throw error;
      player.src = activeTrack.remoteUrl;
      await player.play();
    }
  },

  /** Pauses the sound. A sound that is still loading is removed, so that it doesn't start later. */
  pause: (): void => (audio?.src ? audio.pause() : soundPlayer.reset()),
};
