import { mkdirSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { Resvg } from '@resvg/resvg-js';
import jpeg from 'jpeg-js';
import { picture } from './assets/drawing.ts';
import { natureSounds } from './assets/natureSounds.ts';
import { colorLamp, newsPictures } from './assets/products.ts';
import { skins } from './assets/skins.ts';
import { soundPictures } from './assets/soundPictures.ts';
import { encodeLoop } from './assets/synthesizer.ts';

/*
 * Creates the pictures and sounds that the asset host of the simulated home serves. The same code always creates the
 * same files.
 */

const folder = fileURLToPath(new URL('../simulated-home/cloud/assets', import.meta.url));

function write(name: string, content: Uint8Array | string) {
  const path = join(folder, name);
  mkdirSync(dirname(path), { recursive: true });
  writeFileSync(path, content);
}

function draw(name: string, width: number, height: number, scene: (height: number) => string) {
  const image = new Resvg(picture(width, height, scene((100 * height) / width))).render();
  write(
    name,
    name.endsWith('.jpg') ? jpeg.encode({ data: image.pixels, width, height }, 90).data : image.asPng(),
  );
}

for (const name of readdirSync(folder))
  if (!name.endsWith('.json')) rmSync(join(folder, name), { recursive: true });
for (const [name, scene] of Object.entries(skins)) draw(name, 720, 1280, scene);
for (const [name, scene] of Object.entries(newsPictures)) draw(name, 640, 800, scene);
draw('bulb_e27_color.png', 400, 400, colorLamp);
for (const [scene, day, night] of soundPictures) {
  draw(`naturesound/artwork/${day}.png`, 480, 480, (height) => scene(height, false));
  draw(`naturesound/artwork/${night}.png`, 480, 480, (height) => scene(height, true));
}
for (const [name, layers] of Object.entries(natureSounds)) {
  write(`naturesound/sounds/${name}.mp3`, encodeLoop(layers()));
}
