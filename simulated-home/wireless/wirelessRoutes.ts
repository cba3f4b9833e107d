import { z } from 'zod';
import { homeEndpoints, type JoinAnswer, type NearbyNetwork } from '../../phone/homeRequests.ts';
import { withFirmware } from '../cloud/devices/firmwareRoutes.ts';
import { parseBody } from '../cloud/parseBody.ts';
import { ACCESS_POINT_PASSWORD } from '../devices/setUp/accessPoint.ts';
import type { Home } from '../home.ts';
import { HttpError, type Route } from '../server/httpRouter.ts';

const Join = z.object({ ssid: z.string(), password: z.string() });

const listNetworks = ({ wifiNetworks, devices }: Home): NearbyNetwork[] => [
  ...wifiNetworks.networks.map(({ ssid, level, isHidden }) => ({
    ssid: isHidden ? '' : ssid,
    level,
    deviceAddress: null,
  })),
  ...devices
    .filter(({ setUp }) => setUp.isOpen)
    .map(({ hostName, level, address }) => ({ ssid: hostName, level, deviceAddress: address })),
];

/** Routes with which phones list the Wi-Fi networks and Bluetooth devices in range, and check passwords. */
export const wirelessQuestions: readonly Route<Home>[] = [
  { method: 'GET', path: homeEndpoints.networks, handle: (_request, home) => ({ json: listNetworks(home) }) },
  {
    method: 'POST',
    path: homeEndpoints.join,
    handle({ body }, { wifiNetworks, devices }) {
      const { ssid, password } = parseBody(Join, body);
      const isOfDevice = devices.some(({ hostName, setUp }) => hostName === ssid && setUp.isOpen);
      const isRightPassword = isOfDevice
        ? password === ACCESS_POINT_PASSWORD
        : wifiNetworks.acceptsPassword(ssid, password);
      return { json: { isRightPassword } satisfies JoinAnswer };
    },
  },
  {
    method: 'GET',
    path: homeEndpoints.bluetooth,
    handle: (_request, { devices }) => ({
      json: devices.map(({ setUp }) => setUp.advertisement).filter((device) => device !== null),
    }),
  },
];

const NewDevice = z.object({
  name: z.string().min(1),
  productId: z.string(),
  hardwareRevision: z.coerce.string().default('3'),
  firmwareVersion: z.string().optional(),
  level: z.number().optional(),
});
const NewNetwork = z.object({
  ssid: z.string().min(1),
  password: z.coerce.string().default(''),
  level: z.number().default(-60),
  isHidden: z.boolean().optional(),
  joining: z.number().optional(),
});

/** Routes for the command line. */
export const wirelessControl: readonly Route<Home>[] = [
  {
    method: 'POST',
    path: '/devices/new',
    async handle({ body }, home) {
      const device = parseBody(NewDevice, body);
      const { hostName } = await home.unpack(withFirmware(home.cloud, device)).catch((error: Error) => {
        throw new HttpError(400, error.message);
      });
      return { json: { hostName } };
    },
  },
  {
    method: 'POST',
    path: '/devices/:name/reset',
    async handle({ params }, { devices }) {
      const device = devices.find(({ name, deviceId }) => [name, deviceId].includes(params.name!));
      if (!device) throw new HttpError(404, `No device "${params.name}"`);
      await device.reset();
      return { json: { hostName: device.hostName } };
    },
  },
  {
    method: 'POST',
    path: '/networks',
    handle({ body }, { wifiNetworks }) {
      wifiNetworks.add(parseBody(NewNetwork, body));
      return { json: {} };
    },
  },
];
