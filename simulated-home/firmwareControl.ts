import { releaseFirmware } from './cloud/devices/firmwareRoutes.ts';
import type { Home } from './home.ts';
import { HttpError, type Route } from './server/httpRouter.ts';

export const firmwareControl: readonly Route<Home>[] = [
  {
    method: 'POST',
    path: '/firmware/:name',
    async handle({ params, body }, { cloud, devices }) {
      const device = devices.find(({ name, deviceId }) => [name, deviceId].includes(params.name!));
      if (!device) throw new HttpError(404, `No device "${params.name}"`);
      const { version } = (body ?? {}) as { version?: string };
      const { firmwareVersion } = device;
      const released = releaseFirmware(cloud, { ...device.record, firmwareVersion }, version);
      await cloud.data.saved();
      return { json: { version: released } };
    },
  },
];
