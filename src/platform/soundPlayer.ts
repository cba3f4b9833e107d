import { createEmitter } from './emitter';

export const PlayMode = { Normal: 'normal', Preview: 'preview' } as const;
export type PlayMode = (typeof PlayMode)[keyof typeof PlayMode];

export interface Track {
  id: string;
  url: string;
  /** Played while there is no file behind `url`. */
  remoteUrl?: string;
  title: string;
  artist?: string;
  artwork?: string;
  playMode: PlayMode;
}

interface PlayerState {
  /** Stays while it is paused. */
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
  // Scenes go round, too.
  audio.loop = true;
  for (const event of ['playing', 'pause', 'emptied', 'error']) {
    const isPlaying = event === 'playing';
    audio.addEventListener(event, () => state.isPlaying !== isPlaying && update({ isPlaying }));
  }
  return audio;
}

/** An hour of it: wherever a browser's player begins anew, it is silent for a tenth of a second. */
async function loadHour(url: string): Promise<Blob> {
  const minute = await (await fetch(url)).blob();
  return new Blob(Array(60).fill(minute), { type: minute.type });
}

/** The one player of the phone. It holds one sound and repeats it. */
export const soundPlayer = {
  getState: () => state,
  onChange: changes.listen,

  /** Lets the phone's own media controls end the sound; they can pause it by themselves. */
  async setup(): Promise<void> {
    navigator.mediaSession?.setActionHandler('stop', () => soundPlayer.reset());
  },

  /** Stops and forgets the sound. */
  reset(): void {
    if (audio) URL.revokeObjectURL(audio.src);
    audio?.removeAttribute('src');
    audio?.load();
    update({ activeTrack: null, isPlaying: false });
  },

  add(track: Track): void {
    // What stands there is what `play` has loaded.
    getAudio().removeAttribute('src');
    update({ activeTrack: track });
    if (!navigator.mediaSession) return;
    const { title, artist, artwork } = track;
    const pictures = artwork ? [{ src: artwork }] : [];
    navigator.mediaSession.metadata = new MediaMetadata({ title, artist, artwork: pictures });
  },

  /** Completes when the sound can be heard; fails when it can't, or another took its place. */
  async play(): Promise<void> {
    const { activeTrack } = state;
    if (!activeTrack) return;
    const player = getAudio();
    try {
      if (!player.src) {
        const hour = await loadHour(activeTrack.url);
        if (state.activeTrack !== activeTrack) throw new DOMException('No longer wanted', 'AbortError');
        player.src = URL.createObjectURL(hour);
      }
      await player.play();
    } catch (error) {
      const isWanted = state.activeTrack === activeTrack && (error as Error).name !== 'AbortError';
      if (!isWanted || !activeTrack.remoteUrl) throw error;
      player.src = activeTrack.remoteUrl;
      await player.play();
    }
  },

  /** Forgets a sound that still loads, so that it isn't heard later. */
  pause: (): void => (audio?.src ? audio.pause() : soundPlayer.reset()),
};
