import type { Page } from 'playwright-core';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice.ts';
import { rgbToHsv } from '../../src/effects/musicSync/musicColors.ts';
import type { Bench, Row } from './bench.ts';
import { CONNECT_MS, fill, scrollTimes } from './bigHome.ts';
import { openWholeApp } from './openWholeApp.ts';

const BLOCKS = 60;
/**
 * How many pitches are played in turn. Each has its own colour, so a lamp's colour shows which block of sound it
 * belongs to.
 */
const PITCHES = 48;
/** How long a colour may take before it counts as lost. */
const LOST_AFTER_MS = 2000;

declare global {
  interface Window {
    /** When each block of sound was complete, in milliseconds since the epoch. */
    blocks: number[];
  }
}

/** Measures how soon a lamp gets the colour of a sound, and how smoothly a full home scrolls during the music. */
export async function musicSync({ folder }: Pick<Bench, 'folder'>): Promise<Row[]> {
  const { home, page, close } = await openWholeApp(folder, {
    prepareHome: (home) =>
      home.device('Sofa lamp').change({ external: { mode: 'EXT_UDP', port: 65_501, channel: 1 } }),
    browser: { permissions: ['microphone'] },
  });
  try {
    const lamp = home.device('Sofa lamp');
    await page.getByRole('switch', { name: 'Sofa lamp' }).waitFor();
    await playPitches(page);
    await page.getByRole('button', { name: 'Music Sync' }).click();
    await page.getByRole('button', { name: 'Party hard!' }).click();
    await page.getByRole('switch', { name: 'Music Sync' }).click();
    await lamp.journal.waitFor(({ what }) => what === 'music');
    const colors = await colorTimes(page, lamp);

    await page.getByRole('button', { name: 'back' }).last().click();
    await fill(home);
    await page.getByRole('switch', { name: 'Device 8' }).waitFor({ state: 'attached' });
    await page.waitForTimeout(CONNECT_MS);
    return [
      { name: 'sound to colour at the lamp', values: colors, limits: [10, 10] },
      { name: 'frame time, music on', values: await scrollTimes(page), unit: 'frames', limits: [1, 1] },
    ];
  } finally {
    await close();
  }
}

/** Replaces the microphone. A worker sends blocks of known pitch, at the same rate as a real recorder. */
const playPitches = (page: Page) =>
  page.evaluate((script) => {
    window.blocks = [];
    const worker = new Worker(URL.createObjectURL(new Blob([script], { type: 'text/javascript' })));
    worker.onmessage = ({ data }) => window.blocks.push(data);
    navigator.mediaDevices.getUserMedia = async () =>
      new AudioContext().createMediaStreamDestination().stream;
    window.AudioWorkletNode = class extends GainNode {
      constructor(context: AudioContext) {
        super(context);
        const { port1, port2 } = new MessageChannel();
        worker.postMessage(port2, [port2]);
        Object.assign(this, { port: port1 });
      }
    } as unknown as typeof AudioWorkletNode;
  }, `self.onmessage = ${play}`);

/** The worker's code. The worker receives the message port that a real recorder would use. */
const play = `({ data: port }) => {
  let count = 0;
  setInterval(() => {
    const turn = (2 * Math.PI * (16 + 8 * (count++ % ${PITCHES}))) / 1024;
    const block = Int16Array.from({ length: 1024 }, (_, sample) => 16000 * Math.sin(turn * sample));
    self.postMessage(Date.now());
    port.postMessage(block.buffer, [block.buffer]);
  }, 1024 / 12.288);
}`;

/** Returns, for each block of sound, how long its colour takes to reach the lamp, or Infinity if the colour is lost. */
async function colorTimes(page: Page, lamp: SimulatedDevice): Promise<number[]> {
  await page.waitForFunction((count) => window.blocks.length >= count, BLOCKS);
  await page.waitForTimeout(LOST_AFTER_MS);
  const blocks = await page.evaluate(() => window.blocks);
  const received = lamp.journal.list('music').map(({ at, body }) => {
    const [, , red = 0, green = 0, blue = 0] = body as number[];
    return { at, pitch: Math.round(((rgbToHsv({ red, green, blue }).h / 360) * 512 - 16) / 8) };
  });
  return blocks.slice(0, BLOCKS).map((completeAt, count) => {
    const color = received.find(({ at, pitch }) => pitch === count % PITCHES && at >= completeAt);
    return color && color.at - completeAt < LOST_AFTER_MS ? color.at - completeAt : Number.POSITIVE_INFINITY;
  });
}
