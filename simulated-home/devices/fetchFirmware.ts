import { request as plainRequest } from 'node:http';
import { request as tlsRequest } from 'node:https';
import { buffer } from 'node:stream/consumers';
import { setTimeout as sleep } from 'node:timers/promises';
import { readFirmwareImage } from '../firmwareImage.ts';

interface Fetching {
  address: string;
  productId: string;
  record: { readonly hardwareRevision: string };
}

/** How long a device takes to write an image into its memory. */
const WRITING = 2000;

/** Loads the image that a link leads to; answers the version that it holds, and fails for a foreign one. */
export async function fetchFirmware(device: Fetching, url: URL, trusted: string): Promise<string> {
  const image = await download(url, device.address, trusted);
  const { productId, hardwareRevision, firmwareVersion } = readFirmwareImage(image);
  if (productId !== device.productId || hardwareRevision !== device.record.hardwareRevision)
    throw new Error('The firmware is for another device');
  await sleep(WRITING);
  return firmwareVersion;
}

async function download(url: URL, localAddress: string, ca: string): Promise<Buffer> {
  const isSecure = url.protocol === 'https:';
  return new Promise((resolve, reject) => {
    const options = { localAddress, ...(isSecure && { ca }) };
    const sent = (isSecure ? tlsRequest : plainRequest)(url, options, (answer) => {
      if (answer.statusCode === 200) return resolve(buffer(answer));
      answer.resume();
      reject(new Error(`The firmware's address answered ${answer.statusCode}`));
    });
    sent.on('error', reject);
    sent.end();
  });
}
