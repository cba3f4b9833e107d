import { createEmitter } from './emitter';
import recordBlocks from './recordBlocks?worker&url';

const SAMPLE_RATE = 12_288;

const blocks = createEmitter<[Uint8Array]>();
const ends = createEmitter<[]>();

/** Emits blocks of 1024 mono samples at 12288 Hz, signed 16-bit little-endian, about twelve times a second. */
export const onSoundBlock = blocks.listen;
/**
 * Emits when the recording has ended unexpectedly: the user has withdrawn the permission, or the microphone was
 * unplugged.
 */
export const onMicrophoneEnd = ends.listen;

/** Opens the microphone without the filters for speech, which would remove a steady tone as noise. */
const openMicrophone = () =>
  navigator.mediaDevices.getUserMedia({
    audio: { channelCount: 1, echoCancellation: false, noiseSuppression: false, autoGainControl: false },
  });

const stopTracks = (stream: MediaStream) => {
  for (const track of stream.getTracks()) track.stop();
};

/** Whether the user has allowed the microphone during this visit. Some browsers still report "prompt" after that. */
let wasAllowed = false;

export async function canUseMicrophone(): Promise<boolean> {
  const { state } = await navigator.permissions.query({ name: 'microphone' });
  return state === 'granted' || (state === 'prompt' && wasAllowed);
}

export async function lacksMicrophone(): Promise<boolean> {
  const devices = await navigator.mediaDevices.enumerateDevices();
  return !devices.some(({ kind }) => kind === 'audioinput');
}

export async function requestMicrophone(): Promise<boolean> {
  if (await canUseMicrophone()) return true;
  try {
    stopTracks(await openMicrophone());
    wasAllowed = true;
    return true;
  } catch (error) {
    if (error instanceof DOMException) return false;
    throw error;
  }
}

let stopRecording: (() => Promise<void>) | null = null;
/** The last start or stop of the microphone. Each waits for the previous one, so that a stop can't overtake a start. */
let lastStep: Promise<void> = Promise.resolve();

function runInOrder(step: () => Promise<void>): Promise<void> {
  const done = lastStep.then(step);
  lastStep = done.catch(() => {});
  return done;
}

export const startMicrophone = () =>
  runInOrder(async () => {
    await stopRecording?.();
    const stream = await openMicrophone();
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
    // This event doesn't fire when the app itself stops the recording.
    stream.getAudioTracks()[0]?.addEventListener('ended', () => {
      if (stopRecording === stop) void stop().finally(ends.emit);
    });
  });

export const stopMicrophone = () => runInOrder(async () => stopRecording?.());
