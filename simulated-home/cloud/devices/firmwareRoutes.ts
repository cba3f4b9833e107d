import { createHash } from 'node:crypto';
import { HttpError, type Route } from '../../server/httpRouter.ts';
import type { Cloud } from '../cloud.ts';

/** The images for the devices of one product and hardware revision, the newest first. */
interface Release {
  productId: string;
  hardwareRevision: string;
  versions: string[];
}

const release = (productId: string, hardwareRevision: string, ...versions: string[]): Release => ({
  productId,
  hardwareRevision,
  versions,
});

/** Two devices of the demo household, the bedside lamp and the vacuum, run an older version. */
const RELEASES: Release[] = [
  release('@tovra.lighting.cw-ww.e27', '1', 'V1.1.1.105', 'V1.1.1.104'),
  release('@tovra.lighting.cw-ww.gu10', '2', 'V1.1.1.210', 'V1.1.1.204'),
  release('@tovra.lighting.rgb-cw-ww.e27', '3', 'V1.1.1.310', 'V1.1.1.302'),
  release('@tovra.lighting.rgb-cw-ww.e14', '3', 'V1.1.1.312', 'V1.1.1.310'),
  release('@tovra.lighting.tr-vqmx5.rgbcw', '3', 'V1.0.0.42', 'V1.0.0.40'),
  release('@pmr.vanteri.black.ledshield.rgb', '2', 'V1.1.1.1305'),
  release('@tovra.cleaning.airpurifier1', '3', 'V1.0.0.88', 'V1.0.0.81'),
  release('@tovra.cleaning.zr2', '2', 'V1.1.1.684', 'V1.1.1.680', 'V1.1.1.676'),
];

const IMAGE_BYTES = 320 * 1024;

/** An image is named after what it is for, so that a device can tell what it has loaded. */
const summarise = ({ productId, hardwareRevision }: Release, firmwareVersion: string) => ({
  firmwareVersion,
  firmwareImageId: createHash('sha256')
    .update(`${productId} ${hardwareRevision} ${firmwareVersion}`)
    .digest('hex')
    .slice(0, 24),
});

const list = (productId?: string, hardwareRevision?: string) =>
  RELEASES.filter((one) => one.productId === productId && one.hardwareRevision === hardwareRevision).flatMap(
    (one) => one.versions.map((version) => summarise(one, version)),
  );

function findImage(id?: string) {
  const images = RELEASES.flatMap((one) => one.versions.map((version) => summarise(one, version)));
  const image = images.find(({ firmwareImageId }) => firmwareImageId === id);
  if (!image) throw new HttpError(404, 'Unknown image');
  return image;
}

/** The image's version in its first bytes, and then something that looks like a program. */
function createImage({ firmwareVersion, firmwareImageId }: ReturnType<typeof findImage>): Uint8Array {
  const image = Buffer.alloc(IMAGE_BYTES);
  for (let at = 0; at < image.length; at += 32) {
    createHash('sha256').update(`${firmwareImageId} ${at}`).digest().copy(image, at);
  }
  image.write(`TOVRA ${firmwareVersion}\0`, 0, 'latin1');
  return image;
}

export const firmwareRoutes: readonly Route<Cloud>[] = [
  {
    method: 'GET',
    path: '/firmware/download/:imageId',
    handle({ params }, { url }) {
      const { firmwareVersion, firmwareImageId } = findImage(params.imageId);
      return {
        json: {
          versionNumber: firmwareVersion,
          firmwareImageUrl: `${url}/firmware/images/${firmwareImageId}`,
        },
      };
    },
  },
  {
    method: 'GET',
    path: '/firmware/images/:imageId',
    handle: ({ params }) => ({
      content: createImage(findImage(params.imageId)),
      type: 'application/octet-stream',
    }),
  },
  {
    method: 'GET',
    path: '/firmware/listByProductId/:productId/:hardwareRevision',
    handle: ({ params }) => ({ json: list(params.productId, params.hardwareRevision) }),
  },
  {
    method: 'GET',
    path: '/firmware/:productId/:manufacturerId/:hardwareRevision',
    handle({ params }) {
      const [newest] = list(params.productId, params.hardwareRevision);
      if (!newest) throw new HttpError(404, 'No firmware for this device');
      return { json: newest };
    },
  },
];
