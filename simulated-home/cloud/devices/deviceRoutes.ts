/*
 * Gives apps their access to registered devices: registering, renaming and removing them, reading
 * their history and sending them messages. Handlers run behind `forAccount`, or behind
 * `forDevice`, which also looks up the registration, so that a bad id ends in 404 or 403 before
 * the handler starts. Messages to devices go through `sendToDevice`, which turns a missing
 * connection into an answer with `connected: false`. Some routes pass that answer on, while those
 * with `requireAnswer` turn it into a 504. The REST route talks to the linked device directly and
 * makes its own 504.
 */
import { z } from 'zod';
import { HttpError, type Request, type Route } from '../../server/httpRouter.ts';
import { type Caller, forAccount } from '../accounts/accounts.ts';
import type { Cloud } from '../cloud.ts';
import type { RegisteredDevice } from '../cloudData.ts';
import type { LinkedDevice } from '../deviceLinks.ts';
import { parseBody } from '../parseBody.ts';
import { findDevice, registerDevice, sendToDevice } from './registeredDevices.ts';

const State = z.record(z.string(), z.unknown());
/**
 * Checks `type` alone but keeps all other fields, so that a command's arguments reach the device.
 * A plain `z.object` would drop them.
 */
const Command = z.looseObject({ type: z.string() });
const NewDevice = z.object({
  name: z.string(),
  deviceId: z.string().min(1),
  manufacturerId: z.string().default(''),
  productId: z.string(),
  accessToken: z.string(),
});
/**
 * Without a method, the request to the device is a GET.
 */
const RestCommand = z.object({
  path: z.string(),
  method: z.string().default('GET'),
  timeout: z.number().optional(),
  data: z.unknown().optional(),
});

interface DeviceCaller extends Caller {
  device: RegisteredDevice;
  /**
   * Undefined if the home has no simulated device for this registration. Routes that just read or
   * change the record work without it.
   */
  linkedDevice: LinkedDevice | undefined;
}

/** Wraps a handler for the device whose cloud id is in the path. */
const forDevice = (
  handle: (request: Request, caller: DeviceCaller) => ReturnType<Route<Cloud>['handle']>,
): Route<Cloud>['handle'] =>
  forAccount((request, caller) =>
    handle(request, { ...caller, ...findDevice(caller.cloud, caller.account, request.params.id!) }),
  );

async function requireAnswer({ cloud, linkedDevice }: DeviceCaller, message: Record<string, unknown>) {
  const answer = await sendToDevice(cloud, linkedDevice, message);
  // The comparison is with `false`, because a device's own answer may lack `connected` and still
  // counts as an answer. The offline answer goes along with the error.
  if (answer.connected === false) throw new HttpError(504, 'The device does not answer', answer);
  return { json: answer };
}

/**
 * Sends a message to each of the requested devices. If a device is missing or belongs to another account, its entry in
 * the result contains an error.
 */
const sendToAll = <T extends { id: string }>(
  { cloud, account }: Caller,
  requests: T[],
  message: (request: T) => Record<string, unknown>,
) =>
  Promise.all(
    requests.map(async (request) => {
      // Errors are caught per device. Otherwise one unknown id would reject `Promise.all`, and the
      // answers of the other devices would be lost.
      try {
        const { linkedDevice } = findDevice(cloud, account, request.id);
        return { deviceId: request.id, ...(await sendToDevice(cloud, linkedDevice, message(request))) };
      } catch (error) {
        // Covers the 404 and 403 of `findDevice`. Any other error fails the whole request.
        if (error instanceof HttpError) return { deviceId: request.id, error: error.message };
        throw error;
      }
    }),
  );

/**
 * Some paths fit two entries: `/device/group/state` also fits `/device/:id/state`. Keep the fixed
 * paths ahead of those with `:id`, which matters if the router takes the first match.
 */
export const deviceRoutes: readonly Route<Cloud>[] = [
  {
    method: 'POST',
    path: '/device',
    handle: forAccount(({ body }, { cloud, account }) => {
      // The answer is a copy without the access token, while the stored registration keeps it.
      const { accessToken: _, ...device } = registerDevice(cloud, account, parseBody(NewDevice, body));
      return { status: 201, json: device };
    }),
  },
  {
    method: 'POST',
    path: '/device/info/devices',
    handle: forAccount(async ({ body }, caller) => {
      const { deviceIds } = parseBody(z.object({ deviceIds: z.array(z.string()) }), body);
      const answers = await sendToAll(
        caller,
        deviceIds.map((id) => ({ id })),
        () => ({ type: 'info' }),
      );
      // Drops devices that are offline or not found, because their entries have `deviceId` but no
      // `device_id`. The list can therefore be shorter than the request.
      return { json: answers.filter((answer) => 'device_id' in answer) };
    }),
  },
  {
    method: 'POST',
    path: '/device/group/state',
    handle: forAccount(async ({ body }, caller) => {
      const requests = parseBody(z.array(z.object({ id: z.string(), state: State })), body);
      // `type` and `action` come after the state, so fields of the same name in the state can't
      // replace them.
      return {
        json: await sendToAll(caller, requests, ({ state }) => ({
          ...state,
          type: 'request',
          action: 'set',
        })),
      };
    }),
  },
  {
    method: 'POST',
    path: '/device/group/command',
    handle: forAccount(async ({ body }, caller) => {
      const requests = parseBody(
        z.array(z.object({ id: z.string(), firstCommand: Command, secondCommand: Command.optional() })),
        body,
      );
      // The second commands start after every device has answered the first one or failed to.
      const firstCommandResponse = await sendToAll(caller, requests, ({ firstCommand }) => firstCommand);
      // Has entries just for requests with a second command, so positions can differ from the
      // first list. With requests A, B and C, where B has no second command, C is third in the
      // first list but second here. Match entries by `deviceId`.
      const secondCommandResponse = await sendToAll(
        caller,
        requests.filter(({ secondCommand }) => secondCommand),
        ({ secondCommand }) => secondCommand!,
      );
      return { json: { firstCommandResponse, secondCommandResponse } };
    }),
  },
  {
    method: 'POST',
    path: '/device/batch/command',
    handle: forAccount(async ({ body }, caller) => {
      const requests = parseBody(z.array(z.object({ id: z.string(), firstCommand: Command })), body);
      return {
        json: { firstCommandResponse: await sendToAll(caller, requests, ({ firstCommand }) => firstCommand) },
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
    // For a disconnected device, this returns the last known state.
    handle: forDevice((_request, { linkedDevice }) => ({
      json: { ...linkedDevice?.state, connected: linkedDevice?.connected ?? false },
    })),
  },
  {
    method: 'POST',
    path: '/device/:id/state',
    handle: forDevice(async ({ body }, { cloud, linkedDevice }) => {
      const { payload } = parseBody(z.object({ payload: State }), body);
      // `type` is fixed here, but unlike in the group route, `action` has to come from the
      // payload.
      const answer = await sendToDevice(cloud, linkedDevice, { ...payload, type: 'request' });
      // The answer comes last, so the `connected: false` of an offline device replaces the `true`.
      // An answer without the field gets `true`.
      return { json: { connected: true, ...answer } };
    }),
  },
  {
    method: 'POST',
    path: '/device/:id/command',
    handle: forDevice(async ({ body }, { cloud, linkedDevice }) => ({
      json: await sendToDevice(cloud, linkedDevice, parseBody(Command, body)),
    })),
  },
  {
    method: 'POST',
    path: '/device/:id/rest/command',
    handle: forDevice(async ({ body }, { linkedDevice }) => {
      const request = parseBody(RestCommand, body);
      // `rest` bypasses `sendToDevice`, so the connection has to be checked here.
      if (!linkedDevice?.connected) throw new HttpError(504, 'The device does not answer');
      const answer = await linkedDevice.rest(request).catch((error: Error) => {
        throw new HttpError(504, error.message);
      });
      // Passes on the device's own status: if the device answers 404, so does this route.
      return { status: answer.status, json: answer.body };
    }),
  },
  {
    method: 'GET',
    path: '/device/:id/info',
    handle: forDevice((_request, caller) => requireAnswer(caller, { type: 'info' })),
  },
  {
    method: 'GET',
    path: '/device/:id/ping',
    handle: forDevice((_request, caller) => requireAnswer(caller, { type: 'ping' })),
  },
  {
    method: 'POST',
    path: '/device/:id/fwUpdate',
    handle: forDevice(({ body }, caller) =>
      requireAnswer(caller, { type: 'fw_update', ...parseBody(z.object({ url: z.url() }), body) }),
    ),
  },
  {
    method: 'PUT',
    path: '/device/:id',
    handle: forDevice(({ body }, { cloud, device }) => {
      // The schema drops all fields but `name`. Without that, `Object.assign` would let a request
      // overwrite the record's id, account or access token.
      const change = parseBody(z.object({ name: z.string().optional() }), body);
      cloud.data.change(() => Object.assign(device, change));
      return { json: { id: device.id, name: device.name } };
    }),
  },
  {
    method: 'DELETE',
    path: '/device/:id',
    // This also works if the device has a new owner by now, because it only deletes this account's record.
    handle: forAccount(({ params }, { cloud, account }) => {
      // Doesn't use `findDevice`, which would refuse with 403 once the device has another access
      // token.
      const isMeant = ({ id, accountId }: RegisteredDevice) => id === params.id && accountId === account.id;
      // Another account's id is also answered with 404 here, not with 403.
      if (!cloud.data.value.devices.some(isMeant)) throw new HttpError(404, 'Unknown device');
      cloud.data.change((all) => {
        all.devices = all.devices.filter((device) => !isMeant(device));
      });
      return { json: { success: true } };
    }),
  },
];
