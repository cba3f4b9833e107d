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
    audio?.removeAttribute('src');
    audio?.load();
    update({ activeTrack: null, isPlaying: false });
  },

  add(track: Track): void {
    getAudio().src = track.url;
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
      await player.play();
    } catch (error) {
      const isMissing = state.activeTrack === activeTrack && player.error !== null;
      if (!isMissing || !activeTrack.remoteUrl) throw error;
      player.src = activeTrack.remoteUrl;
      await player.play();
    }
  },

  pause: (): void => getAudio().pause(),
};
