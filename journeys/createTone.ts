const SAMPLES_PER_SECOND = 48_000;
const SECONDS = 10;
const HEADER_SIZE = 44;
const LOUD = 32_000;
const SOFT = 6000;

/** Creates a WAV file with a tone that is alternately loud and soft, a second each. */
export function createTone(hertz: number): Buffer {
  const samples = SAMPLES_PER_SECOND * SECONDS;
  const file = Buffer.alloc(HEADER_SIZE + samples * 2);
  file.write('RIFF', 0);
  file.writeUInt32LE(36 + samples * 2, 4);
  file.write('WAVEfmt ', 8);
  file.writeUInt32LE(16, 16); // size of the format
  file.writeUInt16LE(1, 20); // PCM
  file.writeUInt16LE(1, 22); // mono
  file.writeUInt32LE(SAMPLES_PER_SECOND, 24);
  file.writeUInt32LE(SAMPLES_PER_SECOND * 2, 28); // bytes per second
  file.writeUInt16LE(2, 32); // bytes per sample
  file.writeUInt16LE(16, 34); // bits per sample
  file.write('data', 36);
  file.writeUInt32LE(samples * 2, 40);
  for (let sample = 0; sample < samples; sample++) {
    const time = sample / SAMPLES_PER_SECOND;
    const loudness = Math.floor(time) % 2 ? SOFT : LOUD;
    file.writeInt16LE(Math.round(loudness * Math.sin(2 * Math.PI * hertz * time)), HEADER_SIZE + sample * 2);
  }
  return file;
}
