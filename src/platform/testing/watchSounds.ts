import { onTestFinished, vi } from 'vitest';
import { measureSound } from './measureSound';

/** Records which sounds the browser starts, until the test ends. They are really played. */
export function watchSounds() {
  const play = vi.spyOn(HTMLMediaElement.prototype, 'play');
  onTestFinished(() => play.mockRestore());
  return {
    countStarted: () => play.mock.calls.length,
    /** Reads the file of the first sound that was started. This is much faster than listening to the sound. */
    measureFile: () => measureSound(play.mock.contexts[0] as HTMLAudioElement),
  };
}
