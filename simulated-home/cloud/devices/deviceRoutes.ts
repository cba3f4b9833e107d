import { z } from 'zod';
import { HttpError, type Request, type Route } from '../../server/httpRouter.ts';
import { type Caller, forAccount } from '../accounts/accounts.ts';
import type { Cloud } from '../cloud.ts';
import type { RegisteredDevice } from '../cloudData.ts';
import type { LinkedDevice } from '../deviceLinks.ts';
import { parseBody } from '../parseBody.ts';
import { askDevice, findDevice, registerDevice } from './registeredDevices.ts';

const State = z.record(z.string(), z.unknown());
const Command = z.looseObject({ type: z.string() });
const NewDevice = z.object({
  name: z.string(),
  deviceId: z.string().min(1),
  manufacturerId: z.string().default(''),
  productId: z.string(),
  accessToken: z.string(),
});
const RestCommand = z.object({
  path: z.string(),
  method: z.string().default('GET'),
  timeout: z.number().optional(),
  data: z.unknown().optional(),
});

interface DeviceCaller extends Caller {
  device: RegisteredDevice;
  line: LinkedDevice | undefined;
}

/** A handler for the device that the path names by its cloud id. */
const forDevice = (
  handle: (request: Request, given: DeviceCaller) => ReturnType<Route<Cloud>['handle']>,
): Route<Cloud>['handle'] =>
  forAccount((request, caller) =>
    handle(request, { ...caller, ...findDevice(caller.cloud, caller.account, request.params.id!) }),
  );

/** Asks for something that only the device itself can say. */
async function demand({ cloud, line }: DeviceCaller, message: Record<string, unknown>) {
  const answer = await askDevice(cloud, line, message);
  if (answer.connected === false) throw new HttpError(504, 'The device does not answer', answer);
  return { json: answer };
}

/** Asks several devices at once. One that is gone or foreign does not spoil it for the others. */
const askAll = <T extends { id: string }>(
  { cloud, account }: Caller,
  wishes: T[],
  message: (wish: T) => Record<string, unknown>,
) =>
  Promise.all(
    wishes.map(async (wish) => {
      try {
        const { line } = findDevice(cloud, account, wish.id);
        return { deviceId: wish.id, ...(await askDevice(cloud, line, message(wish))) };
      } catch (error) {
        if (error instanceof HttpError) return { deviceId: wish.id, error: error.message };
        throw error;
      }
    }),
  );

export const deviceRoutes: readonly Route<Cloud>[] = [
  {
    method: 'POST',
    path: '/device',
    handle: forAccount(({ body }, { cloud, account }) => {
      const { accessToken: _, ...device } = registerDevice(cloud, account, parseBody(NewDevice, body));
      return { status: 201, json: device };
    }),
  },
  {
    method: 'POST',
    path: '/device/info/devices',
    handle: forAccount(async ({ body }, caller) => {
      const { deviceIds } = parseBody(z.object({ deviceIds: z.array(z.string()) }), body);
      const answers = await askAll(
        caller,
        deviceIds.map((id) => ({ id })),
        () => ({ type: 'info' }),
      );
      return { json: answers.filter((answer) => 'device_id' in answer) };
    }),
  },
  {
    method: 'POST',
    path: '/device/group/state',
    handle: forAccount(async ({ body }, caller) => {
      const wishes = parseBody(z.array(z.object({ id: z.string(), state: State })), body);
      return {
        json: await askAll(caller, wishes, ({ state }) => ({ ...state, type: 'request', action: 'set' })),
      };
    }),
  },
  {
    method: 'POST',
    path: '/device/group/command',
    handle: forAccount(async ({ body }, caller) => {
      const wishes = parseBody(
        z.array(z.object({ id: z.string(), firstCommand: Command, secondCommand: Command.optional() })),
        body,
      );
      const firstCommandResponse = await askAll(caller, wishes, ({ firstCommand }) => firstCommand);
      const secondCommandResponse = await askAll(
        caller,
        wishes.filter(({ secondCommand }) => secondCommand),
        ({ secondCommand }) => secondCommand!,
      );
      return { json: { firstCommandResponse, secondCommandResponse } };
    }),
  },
  {
    method: 'POST',
    path: '/device/batch/command',
    handle: forAccount(async ({ body }, caller) => {
      const wishes = parseBody(z.array(z.object({ id: z.string(), firstCommand: Command })), body);
      return {
        json: { firstCommandResponse: await askAll(caller, wishes, ({ firstCommand }) => firstCommand) },
      };
    }),
  },
  {
    method: 'GET',
    path: '/device/history/:id',
    handle: forDevice((_request, { device }) => ({ json: device.history })),
  },
  {
    method: 'DELETE',
    path: '/device/history/:id',
    handle: forDevice((_request, { cloud, device }) => {
      cloud.data.change(() => {
        device.history = {};
      });
      return { json: { success: true } };
    }),
  },
  {
    method: 'GET',
    path: '/device/:id/state',
    // Of a device that is away, the last known state.
    handle: forDevice((_request, { line }) => ({
      json: { ...line?.state, connected: line?.connected ?? false },
    })),
  },
  {
    method: 'POST',
    path: '/device/:id/state',
    handle: forDevice(async ({ body }, { cloud, line }) => {
      const { payload } = parseBody(z.object({ payload: State }), body);
      const answer = await askDevice(cloud, line, { ...payload, type: 'request' });
      return { json: { connected: true, ...answer } };
    }),
  },
  {
    method: 'POST',
    path: '/device/:id/command',
    handle: forDevice(async ({ body }, { cloud, line }) => ({
      json: await askDevice(cloud, line, parseBody(Command, body)),
    })),
  },
  {
    method: 'POST',
    path: '/device/:id/rest/command',
    handle: forDevice(async ({ body }, { line }) => {
      const request = parseBody(RestCommand, body);
      if (!line?.connected) throw new HttpError(504, 'The device does not answer');
      const answer = await line.rest(request).catch((error: Error) => {
        throw new HttpError(504, error.message);
      });
      return { status: answer.status, json: answer.body };
    }),
  },
  {
    method: 'GET',
    path: '/device/:id/info',
    handle: forDevice((_request, given) => demand(given, { type: 'info' })),
  },
  {
    method: 'GET',
    path: '/device/:id/ping',
    handle: forDevice((_request, given) => demand(given, { type: 'ping' })),
  },
  {
    method: 'POST',
    path: '/device/:id/fwUpdate',
    handle: forDevice(({ body }, given) =>
      demand(given, { type: 'fw_update', ...parseBody(z.object({ url: z.url() }), body) }),
    ),
  },
  {
    method: 'PUT',
    path: '/device/:id',
    handle: forDevice(({ body }, { cloud, device }) => {
      const change = parseBody(z.object({ name: z.string().optional() }), body);
      cloud.data.change(() => Object.assign(device, change));
      return { json: { id: device.id, name: device.name } };
    }),
  },
  {
    method: 'DELETE',
    path: '/device/:id',
    // Also of a device that has a new owner by now.
    handle: forAccount(({ params }, { cloud, account }) => {
      const isMeant = ({ id, accountId }: RegisteredDevice) => id === params.id && accountId === account.id;
      if (!cloud.data.value.devices.some(isMeant)) throw new HttpError(404, 'Unknown device');
      cloud.data.change((all) => {
        all.devices = all.devices.filter((device) => !isMeant(device));
      });
      return { json: { success: true } };
    }),
  },
];
