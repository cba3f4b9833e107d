import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll } from 'vitest';

/** Returns options for a browser whose microphone hears this sound (a WAV file) again and again. */
export function playToMicrophone(sound: Buffer) {
  const folder = mkdtempSync(join(tmpdir(), 'sound-'));
  afterAll(() => rmSync(folder, { recursive: true }));
  const file = join(folder, 'sound.wav');
  writeFileSync(file, sound);
  return {
    isComplete: true, // only the complete browser can record sound
    args: [
      '--use-fake-device-for-media-stream',
      `--use-file-for-fake-audio-capture=${file}`,
      '--autoplay-policy=no-user-gesture-required',
    ],
  };
}
