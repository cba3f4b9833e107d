/** Runs beside the page, where the sound comes in pieces of 128 samples, and hands over whole blocks. */
const SAMPLES = 1024;

// The page's own types know nothing of this place.
interface Processor {
  readonly port: MessagePort;
}
declare const AudioWorkletProcessor: new () => Processor;
declare function registerProcessor(name: string, processor: new () => Processor): void;

registerProcessor(
  'record-blocks',
  class extends AudioWorkletProcessor {
    #block = new Int16Array(SAMPLES);
    #filled = 0;

    process([input]: Float32Array[][]): boolean {
      for (const sample of input?.[0] ?? []) {
        this.#block[this.#filled++] = Math.max(-32_768, Math.min(32_767, Math.round(sample * 32_768)));
        if (this.#filled < SAMPLES) continue;
        this.port.postMessage(this.#block.buffer, [this.#block.buffer]);
        this.#block = new Int16Array(SAMPLES);
        this.#filled = 0;
      }
      return true;
    }
  },
);
