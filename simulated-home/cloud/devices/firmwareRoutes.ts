/*
 * Offers firmware images, made up of a built-in list and those that `releaseFirmware` adds to the
 * cloud's data. An app looks up a product's versions, takes an image id from there to the download
 * route, and gets a link to the image itself. Ids aren't stored but computed from product,
 * revision and version, so finding an image means computing the ids of the candidates.
 */
import { createHash } from 'node:crypto';
import { createFirmwareImage, type FirmwareFacts } from '../../firmwareImage.ts';
import { HttpError, type Route } from '../../server/httpRouter.ts';
import type { Cloud } from '../cloud.ts';

/** The firmware versions for one product and hardware revision, the newest first. */
interface Release {
  productId: string;
  hardwareRevision: string;
  /**
   * Versions are never compared, so their order alone decides which one counts as the newest.
   */
  versions: string[];
}

const release = (productId: string, hardwareRevision: string, ...versions: string[]): Release => ({
  productId,
  hardwareRevision,
  versions,
});

/** The firmware that a new cloud offers. The demo household's bedside lamp and vacuum run an older version. */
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

/**
 * One entry per version, in the same order: the release with 684, 680 and 676 becomes three
 * images.
 */
const firstImages: readonly FirmwareFacts[] = RELEASES.flatMap(({ versions, ...release }) =>
  versions.map((firmwareVersion) => ({ ...release, firmwareVersion })),
);

/** Returns all firmware images, the newest of each product first. */
const imagesOf = ({ data }: Cloud) => [...(data.value.firmware ?? []), ...firstImages];

/**
 * The same three facts give the same id, also after a restart, so ids needn't be stored. Changing
 * the hashed text or the length would invalidate ids that apps already have.
 */
const idOf = ({ productId, hardwareRevision, firmwareVersion }: FirmwareFacts) =>
  createHash('sha256')
    .update(`${productId} ${hardwareRevision} ${firmwareVersion}`)
    .digest('hex')
    .slice(0, 24);

/**
 * The manufacturer plays no part. An unknown product or a missing value gives an empty list.
 */
function listVersions(cloud: Cloud, { productId, hardwareRevision }: Partial<FirmwareFacts>) {
  return imagesOf(cloud)
    .filter((image) => image.productId === productId && image.hardwareRevision === hardwareRevision)
    .map((image) => ({ firmwareVersion: image.firmwareVersion, firmwareImageId: idOf(image) }));
}

type FirmwareTarget = Omit<FirmwareFacts, 'firmwareVersion'> & Partial<FirmwareFacts>;

/** Gives a new device the latest firmware, unless a version is specified. */
export const withFirmware = <T extends FirmwareTarget>(cloud: Cloud, device: T) => ({
  ...device,
  firmwareVersion: device.firmwareVersion ?? listVersions(cloud, device)[0]?.firmwareVersion ?? 'V1.1.1.310',
});

function findImage(cloud: Cloud, id?: string): FirmwareFacts {
  const image = imagesOf(cloud).find((candidate) => idOf(candidate) === id);
  if (!image) throw new HttpError(404, 'Unknown image');
  return image;
}

/** Releases a new firmware image and returns its version. By default, this is the next version after the newest one. */
export function releaseFirmware(
  cloud: Cloud,
  { productId, hardwareRevision, firmwareVersion: running }: FirmwareFacts,
  version?: string,
): string {
  const [newest] = listVersions(cloud, { productId, hardwareRevision });
  // A product without any images continues from the version that the device is running.
  const last = newest?.firmwareVersion ?? running;
  const firmwareVersion = version ?? last.replace(/\d+$/, (number) => String(Number(number) + 1));
  cloud.data.change((data) => {
    // The new image has to go to the front, because the first match counts as the newest.
    // `firmware` can be undefined before the first release.
    data.firmware = [{ productId, hardwareRevision, firmwareVersion }, ...(data.firmware ?? [])];
  });
  return firmwareVersion;
}

export const firmwareRoutes: readonly Route<Cloud>[] = [
  {
    method: 'GET',
    path: '/firmware/download/:imageId',
    handle({ params }, cloud) {
      const image = findImage(cloud, params.imageId);
      return {
        json: {
          versionNumber: image.firmwareVersion,
          firmwareImageUrl: `${cloud.secureUrl}/firmware/images/${idOf(image)}`,
        },
      };
    },
  },
  {
    method: 'GET',
    path: '/firmware/images/:imageId',
    handle: ({ params }, cloud) => ({
      content: createFirmwareImage(findImage(cloud, params.imageId)),
      type: 'application/octet-stream',
    }),
  },
  {
    method: 'GET',
    path: '/firmware/listByProductId/:productId/:hardwareRevision',
    // An unknown product gives an empty list here, while the route for the newest version answers
    // 404.
    handle: ({ params }, cloud) => ({ json: listVersions(cloud, params) }),
  },
  {
    method: 'GET',
    path: '/firmware/:productId/:manufacturerId/:hardwareRevision',
    handle({ params }, cloud) {
      const [newest] = listVersions(cloud, params);
      if (!newest) throw new HttpError(404, 'No firmware for this device');
      return { json: newest };
    },
  },
];
