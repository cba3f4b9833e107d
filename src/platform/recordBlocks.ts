/**
 * The number of samples in a block that is sent to the page. This code runs in the audio thread, which delivers the
 * sound in pieces of 128 samples.
 */
const BLOCK_SIZE = 1024;

// TypeScript's types for web pages don't include these globals of the audio thread.
interface Processor {
  readonly port: MessagePort;
}
declare const AudioWorkletProcessor: new () => Processor;
declare function registerProcessor(name: string, processor: new () => Processor): void;

registerProcessor(
  'record-blocks',
  class extends AudioWorkletProcessor {
    #block = new Int16Array(BLOCK_SIZE);
    #filled = 0;

    process([input]: Float32Array[][]): boolean {
      for (const sample of input?.[0] ?? []) {
        this.#block[this.#filled++] = Math.max(-32_768, Math.min(32_767, Math.round(sample * 32_768)));
        if (this.#filled < BLOCK_SIZE) continue;
        this.port.postMessage(this.#block.buffer, [this.#block.buffer]);
        this.#block = new Int16Array(BLOCK_SIZE);
        this.#filled = 0;
      }
      return true;
    }
  },
);
