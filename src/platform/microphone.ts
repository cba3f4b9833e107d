import { createEmitter } from './emitter';
import recordBlocks from './recordBlocks?worker&url';

const SAMPLE_RATE = 12_288;

const blocks = createEmitter<[Uint8Array]>();
const ends = createEmitter<[]>();

/** 1024 samples, signed 16-bit little-endian, of one channel at 12288 Hz: some twelve times a second. */
export const onSoundBlock = blocks.listen;
/** The capture has ended without the app: the user took the microphone away, or it was unplugged. */
export const onMicrophoneEnd = ends.listen;

/** What makes speech clear would take a steady tone for noise. */
const listen = () =>
  navigator.mediaDevices.getUserMedia({
    audio: { channelCount: 1, echoCancellation: false, noiseSuppression: false, autoGainControl: false },
  });

const stopTracks = (stream: MediaStream) => {
  for (const track of stream.getTracks()) track.stop();
};

/** Some browsers go on to say "prompt" after a yes that holds for this visit only. */
let wasAllowed = false;

export async function canUseMicrophone(): Promise<boolean> {
  const { state } = await navigator.permissions.query({ name: 'microphone' });
  return state === 'granted' || (state === 'prompt' && wasAllowed);
}

/** Whether there is none that the user could allow. */
export async function lacksMicrophone(): Promise<boolean> {
  const devices = await navigator.mediaDevices.enumerateDevices();
  return !devices.some(({ kind }) => kind === 'audioinput');
}

/** Asks the user where the answer is not known yet. */
export async function requestMicrophone(): Promise<boolean> {
  if (await canUseMicrophone()) return true;
  try {
    stopTracks(await listen());
    wasAllowed = true;
    return true;
  } catch (error) {
    if (error instanceof DOMException) return false;
    throw error;
  }
}

let stopRecording: (() => Promise<void>) | null = null;
/** One after the other: a stop waits until the microphone that it is to stop is there. */
let lastStep: Promise<void> = Promise.resolve();

function inTurn(step: () => Promise<void>): Promise<void> {
  const done = lastStep.then(step);
  lastStep = done.catch(() => {});
  return done;
}

export const startMicrophone = () =>
  inTurn(async () => {
    await stopRecording?.();
    const stream = await listen();
    const context = new AudioContext({ sampleRate: SAMPLE_RATE });
    const stop = async () => {
      stopRecording = null;
      stopTracks(stream);
      await context.close();
    };
    try {
      await context.audioWorklet.addModule(recordBlocks);
      const recorder = new AudioWorkletNode(context, 'record-blocks', { numberOfOutputs: 0 });
      recorder.port.onmessage = ({ data }: MessageEvent<ArrayBuffer>) => blocks.emit(new Uint8Array(data));
      context.createMediaStreamSource(stream).connect(recorder);
    } catch (error) {
      await stop();
      throw error;
    }
    stopRecording = stop;
    // Not told of a stop of our own.
    stream.getAudioTracks()[0]?.addEventListener('ended', () => {
      if (stopRecording === stop) void stop().finally(ends.emit);
    });
  });

export const stopMicrophone = () => inTurn(async () => stopRecording?.());
