/** Returns a block of sound, as the microphone delivers it. */
export function tone(hertz: number, loudness = 1): Uint8Array {
  const block = new DataView(new ArrayBuffer(2048));
  for (let sample = 0; sample < 1024; sample++) {
    const value = loudness * Math.sin((2 * Math.PI * hertz * sample) / 12_288);
    block.setInt16(sample * 2, Math.round(value * 32_767), true);
  }
  return new Uint8Array(block.buffer);
}
