import { z } from 'zod';
import { listOfReadable } from '#/core/listOfReadable';
import { maybe } from '#/core/maybe';
import { encodeAsSegment } from '#/core/requests/requestPath';
import { getState } from '#/core/store/storeAccess';
import type { DeviceRecord, DeviceUpdate } from '#/devices/devicesSlice';
import type { Effect } from '#/devices/effects/effect';
import { holdsSavedEffects } from '#/devices/effects/effectsSlice';
import { id } from '#/devices/recordReader';
import type { Outcome } from '../../clients/deviceClient';
import { connectionTimes } from '../../connectionTimes';
import type { DeviceMessage } from '../../messages/deviceMessage';
import type { RequestConfig } from '../../messages/requestConfig';
import { slotListSchema } from '../../messages/slotReports';
import type { SettingsDocument } from '../document/settingsDocument';
import { completeSettings } from '../document/settingsRecords';
import { readDocument } from '../sync/readDocument';
import { askCloud, type Question, sendToCloud } from './askCloud';
import { effectListSchema } from './cloudAnswers';
import { createHeaders } from './requestHeaders';

const registeredDeviceSchema = z.looseObject({ id });

/** What the cloud last heard of a device. */
const systemInfoSchema = z.looseObject({
  /** The device's local id. */
  device_id: z.string(),
  app_ver: maybe(z.string()),
  local: maybe(z.looseObject({ ip_address: maybe(z.ipv4()) })),
});
const systemInfoListSchema = listOfReadable(systemInfoSchema);
export type BatchSystemInfo = z.infer<typeof systemInfoSchema>;

const batchAnswerSchema = z.looseObject({
  firstCommandResponse: maybe(
    listOfReadable(z.looseObject({ deviceId: id, routines: maybe(slotListSchema) })),
  ),
});
type BatchAnswer = z.infer<typeof batchAnswerSchema>;

export interface GroupState {
  /** The cloud's id of the device. */
  id: string;
  state: DeviceMessage;
}

export interface GroupCommand {
  /** The cloud's id of the device. */
  id: string;
  firstCommand: DeviceMessage;
  secondCommand?: DeviceMessage;
}

export interface NewCloudDevice
  extends Pick<DeviceRecord, 'name' | 'manufacturerId' | 'productId' | 'accessToken'> {
  /** The device's local id. */
  deviceId: string;
  /** Becomes the request id, by which the cloud's log tells who registered the device. */
  debugId?: string;
}

/** Never fails. */
async function outcomeOf(ask: () => Promise<unknown>): Promise<Outcome> {
  try {
    return { data: await ask() };
  } catch (error) {
    return { error };
  }
}

const pathOf = (cloudDeviceId: string, rest = ''): string =>
  `/device/${encodeAsSegment(cloudDeviceId)}${rest}`;

/** The cloud passes on what the device itself says. */
const askDevice = (
  token: string,
  method: 'GET' | 'POST',
  cloudDeviceId: string,
  rest: string,
  question?: Question,
): Promise<unknown> =>
  askCloud(token, method, pathOf(cloudDeviceId, rest), { ...question, readsRefusals: true });

/** Devices, settings and effects of an account. What the cloud refuses fails with a `RequestFailure`. */
export const cloudService = {
  getDeviceState: (token: string, cloudDeviceId: string): Promise<Outcome> =>
    outcomeOf(() => askDevice(token, 'GET', cloudDeviceId, '/state')),

  setDeviceState: (
    token: string,
    cloudDeviceId: string,
    body: { payload: DeviceMessage },
  ): Promise<unknown> => askDevice(token, 'POST', cloudDeviceId, '/state', { body }),

  async sendCommand(token: string, cloudDeviceId: string, command: DeviceMessage): Promise<unknown> {
    const answer = await sendToCloud({
      method: 'POST',
      path: pathOf(cloudDeviceId, '/command'),
      headers: createHeaders(token),
      body: command,
      timeout: connectionTimes.cloudRequest,
      readsRefusals: true,
    });
    console.log('RESPONSE', answer.status);
    return answer.data;
  },

  /** The cloud sends the request to one of the device's own paths. */
  sendRestCommand: (
    token: string,
    cloudDeviceId: string,
    request: RequestConfig & { data?: unknown; timeout?: number },
  ): Promise<unknown> =>
    askDevice(token, 'POST', cloudDeviceId, '/rest/command', {
      body: request,
      timeout: connectionTimes.relay,
    }),

  getDeviceInfo: (token: string, cloudDeviceId: string): Promise<Outcome> =>
    outcomeOf(() => askDevice(token, 'GET', cloudDeviceId, '/info')),

  getDevicePing: (token: string, cloudDeviceId: string): Promise<Outcome> =>
    outcomeOf(() => askDevice(token, 'GET', cloudDeviceId, '/ping', { timeout: connectionTimes.cloudPing })),

  updateFW: (token: string, cloudDeviceId: string, body: { url: string }): Promise<Outcome> =>
    outcomeOf(() =>
      askCloud(token, 'POST', pathOf(cloudDeviceId, '/fwUpdate'), {
        body,
        timeout: connectionTimes.cloudUpdate,
      }),
    ),

  /** Answers the id under which the cloud knows the device from now on. */
  async addDeviceToSmo(
    token: string,
    { debugId, manufacturerId = '', ...device }: NewCloudDevice,
  ): Promise<{ id: string }> {
    const capabilities = [{ name: 'Brightness' }, { name: 'Power' }, { name: 'Color' }];
    const body = { ...device, manufacturerId, capabilities };
    return registeredDeviceSchema.parse(
      await askCloud(token, 'POST', '/device', { body, requestId: debugId }),
    );
  },

  updateDevice: (token: string, cloudDeviceId: string, data: Partial<DeviceUpdate>): Promise<unknown> =>
    askCloud(token, 'PUT', pathOf(cloudDeviceId), { body: data }),

  /** Answers the HTTP status. */
  async deleteDevice(token: string, cloudDeviceId: string): Promise<number> {
    const headers = createHeaders(token);
    return (await sendToCloud({ method: 'DELETE', path: pathOf(cloudDeviceId), headers })).status;
  },

  async requestBatchSystemInfo(
    token: string,
    body: { deviceIds: string[] },
  ): Promise<{ data: BatchSystemInfo[] }> {
    return {
      data: systemInfoListSchema.parse(await askCloud(token, 'POST', '/device/info/devices', { body })),
    };
  },

  getDeviceHistory: (token: string, cloudDeviceId: string): Promise<unknown> =>
    askCloud(token, 'GET', `/device/history/${encodeAsSegment(cloudDeviceId)}`),

  deleteDeviceHistory: (token: string, cloudDeviceId: string): Promise<unknown> =>
    askCloud(token, 'DELETE', `/device/history/${encodeAsSegment(cloudDeviceId)}`),

  setDeviceGroupState: (token: string, list: GroupState[]): Promise<Outcome> =>
    outcomeOf(() => askCloud(token, 'POST', '/device/group/state', { body: list })),

  sendGroupCommand: (token: string, list: GroupCommand[]): Promise<unknown> =>
    askCloud(token, 'POST', '/device/group/command', { body: list }),

  /** Never fails: nothing means that the commands did not get through. */
  sendBatchCommand: (token: string, list: GroupCommand[]): Promise<BatchAnswer | undefined> =>
    askCloud(token, 'POST', '/device/batch/command', { body: list }).then(
      (answer) => batchAnswerSchema.safeParse(answer).data,
      () => undefined,
    ),

  async syncDataFromCloud(token: string): Promise<SettingsDocument> {
    return readDocument(token, await askCloud(token, 'GET', '/settings'));
  },

  /** The tag names the action that caused the upload; the cloud's log shows it behind the request id. */
  syncDataToCloud(token: string, data: SettingsDocument, tag?: string): Promise<unknown> {
    const requestId = tag ? `${crypto.randomUUID()}-${tag}` : undefined;
    return askCloud(token, 'POST', '/settings', { body: completeSettings(token, data), requestId });
  },

  async getEffects(token: string): Promise<Effect[]> {
    const answer = await askCloud(token, 'GET', '/effects');
    // So some clouds say that nothing was ever saved; one that is too busy, say, may answer so as well.
    const isNothing = answer === null || answer === '';
    return effectListSchema.parse(isNothing && !holdsSavedEffects(getState()) ? [] : answer);
  },
  saveAllEffects: (token: string, list: readonly Effect[]): Promise<unknown> =>
    askCloud(token, 'POST', '/effects', { body: list }),
  addUpdateEffects: (token: string, list: readonly Effect[]): Promise<unknown> =>
    askCloud(token, 'POST', '/effects/addUpdateEffects', { body: list }),
  addUpdateEffectsWithoutThirdParty: (token: string, list: readonly Effect[]): Promise<unknown> =>
    askCloud(token, 'POST', '/effects/addUpdateEffectsWithoutThirdParty', { body: list }),
  deleteEffects: (token: string, ids: readonly number[]): Promise<unknown> =>
    askCloud(token, 'DELETE', '/effects', { body: ids }),
};
