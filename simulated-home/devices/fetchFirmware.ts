/*
 * Stands in for a device that installs new firmware. The image is fetched from the device's own
 * address, compared with its product and hardware revision, and only its version goes back to the
 * caller after a pause. Nothing is stored here, and a failed download or comparison rejects before
 * the pause begins.
 */
import { request as plainRequest } from 'node:http';
import { request as tlsRequest } from 'node:https';
import { buffer } from 'node:stream/consumers';
import { setTimeout as sleep } from 'node:timers/promises';
import { readFirmwareImage } from '../firmwareImage.ts';

interface UpdatedDevice {
  address: string;
  productId: string;
  record: { readonly hardwareRevision: string };
}

const INSTALL_TIME_MS = 2000;

/** Downloads a firmware image and returns its version. Throws if the image is for another kind of device. */
export async function fetchFirmware(device: UpdatedDevice, url: URL, certificate: string): Promise<string> {
  const image = await download(url, device.address, certificate);
  const { productId, hardwareRevision, firmwareVersion } = readFirmwareImage(image);
  if (productId !== device.productId || hardwareRevision !== device.record.hardwareRevision)
    throw new Error('The firmware is for another device');
  await sleep(INSTALL_TIME_MS);
  return firmwareVersion;
}

async function download(url: URL, localAddress: string, ca: string): Promise<Buffer> {
  const isSecure = url.protocol === 'https:';
  return new Promise((resolve, reject) => {
    // The certificate only matters for TLS, so plain HTTP requests go without it.
    const options = { localAddress, ...(isSecure && { ca }) };
    const sent = (isSecure ? tlsRequest : plainRequest)(url, options, (answer) => {
      // Resolving with a promise makes the download wait for the whole body, and fail if reading
      // it fails.
      if (answer.statusCode === 200) return resolve(buffer(answer));
      // Discards the unread body, which would otherwise keep the connection occupied.
      answer.resume();
      reject(new Error(`The firmware's address answered ${answer.statusCode}`));
    });
    sent.on('error', reject);
    sent.end();
  });
}
