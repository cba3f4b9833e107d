/**
 * Creates the app's raster pictures with the help of a browser. They are committed, so this has to run only after a
 * drawing has changed: `npx tsx scripts/makePictures.ts`.
 */
import { writeFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { chromium, type Page } from 'playwright-core';
import { findChromium } from '../journeys/findChromium.ts';
import { appliances } from './pictures/appliances.ts';
import { colorWheel } from './pictures/colorWheel.ts';
import { lamps } from './pictures/lamps.ts';
import { present, skins } from './pictures/offers.ts';
import { type Drawing, toSvg } from './pictures/svg.ts';
import { FRAME_TIME, PALETTE, roomFrame, vacuumModes } from './pictures/vacuumModes.ts';

const { GIFEncoder } = createRequire(import.meta.url)('gifenc');

const fromRoot = (path: string) => new URL(`../${path}`, import.meta.url);

/** The highest resolution of phones, in pixels per point. */
const PIXELS = 3;

async function render(page: Page, drawing: Drawing, type: 'image/png' | 'image/webp') {
  const scale = (PIXELS * (drawing.shownWidth ?? drawing.width)) / drawing.width;
  const url = await page.evaluate(
    async ([svg, format]) => {
      const image = new Image();
      image.src = URL.createObjectURL(new Blob([svg!], { type: 'image/svg+xml' }));
      await image.decode();
      const canvas = document.createElement('canvas');
      canvas.width = image.width;
      canvas.height = image.height;
      canvas.getContext('2d')!.drawImage(image, 0, 0);
      return canvas.toDataURL(format, 0.86);
    },
    [toSvg(drawing, scale), type],
  );
  return Buffer.from(url.split(',')[1]!, 'base64');
}

/** Returns the index of the nearest palette colour for each pixel, or 0 for transparent pixels. */
async function toPaletteIndexes(page: Page, svg: string) {
  const { width, height, indexes } = await page.evaluate(
    async ([source, colors]) => {
      const image = new Image();
      image.src = URL.createObjectURL(new Blob([source], { type: 'image/svg+xml' }));
      await image.decode();
      const canvas = new OffscreenCanvas(image.width, image.height);
      const context = canvas.getContext('2d')!;
      context.drawImage(image, 0, 0);
      const { data } = context.getImageData(0, 0, canvas.width, canvas.height);
      const known = new Map<string, number>();
      let text = '';
      for (let at = 0; at < data.length; at += 4) {
        const pixel = data.subarray(at, at + 3);
        const key = pixel.join();
        const isOpaque = data[at + 3]! > 127;
        if (isOpaque && !known.has(key)) {
          const distances = colors.map((color) =>
            color.reduce((sum, channel, index) => sum + (channel - pixel[index]!) ** 2, 0),
          );
          known.set(key, distances.indexOf(Math.min(...distances.slice(1)), 1));
        }
        text += isOpaque ? known.get(key) : 0;
      }
      return { width: canvas.width, height: canvas.height, indexes: text };
    },
    [svg, PALETTE.map(toRgb)] as const,
  );
  return { width, height, indexes: Uint8Array.from(indexes, Number) };
}

const toRgb = (color: string) => [1, 3, 5].map((at) => Number.parseInt(color.slice(at, at + 2), 16));

async function renderAnimation(page: Page, frames: readonly string[]) {
  const gif = GIFEncoder();
  for (const frame of frames) {
    const { width, height, indexes } = await toPaletteIndexes(page, frame);
    gif.writeFrame(indexes, width, height, {
      palette: PALETTE.map(toRgb),
      delay: FRAME_TIME,
      transparent: true,
      transparentIndex: 0,
      dispose: 2,
    });
  }
  gif.finish();
  return gif.bytes();
}

const browser = await chromium.launch({ executablePath: findChromium() ?? undefined });
try {
  const page = await browser.newPage();
  const write = async (path: string, drawing: Drawing) => {
    const type = path.endsWith('.png') ? 'image/png' : 'image/webp';
    writeFileSync(fromRoot(path), await render(page, drawing, type));
  };
  for (const [name, drawing] of Object.entries({ ...lamps, ...appliances, color_wheel: colorWheel })) {
    await write(`src/icons/pictures/${name}.webp`, drawing);
  }
  for (const [name, drawing] of Object.entries(skins)) {
    await write(`src/animations/skin_images/${name}.png`, drawing);
  }
  await write('src/animations/images/air_puvra_free.png', present);
  await write('src/animations/vacuum_animations/vacuum_frame.png', roomFrame);
  for (const { name, frames } of vacuumModes) {
    writeFileSync(
      fromRoot(`src/animations/vacuum_animations/${name}.gif`),
      await renderAnimation(page, frames),
    );
  }
} finally {
  await browser.close();
}
