/**
 * Returns the volume per frequency: the lower half of an unscaled Fourier transform. The number of samples must be a
 * power of two.
 */
export function getMagnitudes(samples: Float64Array): Float64Array {
  const size = samples.length;
  const real = new Float64Array(size);
  const imaginary = new Float64Array(size);
  const bits = Math.log2(size);
  for (let index = 0; index < size; index++) {
    let mirrored = 0;
    for (let bit = 0; bit < bits; bit++) mirrored |= ((index >> bit) & 1) << (bits - 1 - bit);
    real[mirrored] = samples[index] ?? 0;
  }
  for (let half = 1; half < size; half *= 2) {
    for (let step = 0; step < half; step++) {
      const cos = Math.cos((Math.PI * step) / half);
      const sin = -Math.sin((Math.PI * step) / half);
      for (let upper = step; upper < size; upper += half * 2) {
        const lower = upper + half;
        const [a = 0, b = 0, c = 0, d = 0] = [real[upper], imaginary[upper], real[lower], imaginary[lower]];
        const turnedReal = c * cos - d * sin;
        const turnedImaginary = c * sin + d * cos;
        real[upper] = a + turnedReal;
        imaginary[upper] = b + turnedImaginary;
        real[lower] = a - turnedReal;
        imaginary[lower] = b - turnedImaginary;
      }
    }
  }
  return Float64Array.from({ length: size / 2 }, (_, bin) => Math.hypot(real[bin] ?? 0, imaginary[bin] ?? 0));
}
