import { z } from 'zod';
import { listOfValid } from '#/core/listOfValid';
import { maybe } from '#/core/maybe';
import { encodeAsSegment } from '#/core/requests/requestPath';
import { getState } from '#/core/store/storeAccess';
import type { DeviceRecord, DeviceUpdate } from '#/devices/devicesSlice';
import type { Effect } from '#/devices/effects/effect';
import { hasSavedEffects } from '#/devices/effects/effectsSlice';
import { id } from '#/devices/recordReader';
import type { Outcome } from '../../clients/deviceClient';
import { connectionTimeouts } from '../../connectionTimeouts';
import type { DeviceMessage } from '../../messages/deviceMessage';
import type { RequestConfig } from '../../messages/requestConfig';
import { slotListSchema } from '../../messages/slotReports';
import type { SettingsDocument } from '../document/settingsDocument';
import { completeSettings } from '../document/settingsRecords';
import { readDocument } from '../sync/readDocument';
import { effectListSchema } from './cloudAnswers';
import { type CloudRequestOptions, requestFromCloud, sendToCloud } from './requestFromCloud';
import { createHeaders } from './requestHeaders';

const registeredDeviceSchema = z.looseObject({ id });

/** The last information that the cloud has received from a device. */
const systemInfoSchema = z.looseObject({
  /** The device's local id. */
  device_id: z.string(),
  app_ver: maybe(z.string()),
  local: maybe(z.looseObject({ ip_address: maybe(z.ipv4()) })),
});
const systemInfoListSchema = listOfValid(systemInfoSchema);
export type BatchSystemInfo = z.infer<typeof systemInfoSchema>;

const batchAnswerSchema = z.looseObject({
  firstCommandResponse: maybe(listOfValid(z.looseObject({ deviceId: id, routines: maybe(slotListSchema) }))),
});
type BatchAnswer = z.infer<typeof batchAnswerSchema>;

export interface GroupState {
  /** The device's id in the cloud. */
  id: string;
  state: DeviceMessage;
}

export interface GroupCommand {
  /** The device's id in the cloud. */
  id: string;
  firstCommand: DeviceMessage;
  secondCommand?: DeviceMessage;
}

export interface NewCloudDevice
  extends Pick<DeviceRecord, 'name' | 'manufacturerId' | 'productId' | 'accessToken'> {
  /** The device's local id. */
  deviceId: string;
  /** Used as the request id, so that the cloud's log shows what caused the registration. */
  debugId?: string;
}

async function outcomeOf(ask: () => Promise<unknown>): Promise<Outcome> {
  try {
    return { data: await ask() };
  } catch (error) {
    return { error };
  }
}

const pathOf = (cloudDeviceId: string, rest = ''): string =>
  `/device/${encodeAsSegment(cloudDeviceId)}${rest}`;

/** Sends a request to a device through the cloud, which passes on the device's own answer, even a refusal. */
const requestFromDevice = (
  token: string,
  method: 'GET' | 'POST',
  cloudDeviceId: string,
  rest: string,
  options?: CloudRequestOptions,
): Promise<unknown> =>
  requestFromCloud(token, method, pathOf(cloudDeviceId, rest), { ...options, returnsRefusals: true });

/**
 * The devices, settings and effects of an account. Refused requests reject with a `RequestFailure`, except in functions
 * that return an `Outcome`.
 */
export const cloudService = {
  getDeviceState: (token: string, cloudDeviceId: string): Promise<Outcome> =>
    outcomeOf(() => requestFromDevice(token, 'GET', cloudDeviceId, '/state')),

  setDeviceState: (
    token: string,
    cloudDeviceId: string,
    body: { payload: DeviceMessage },
  ): Promise<unknown> => requestFromDevice(token, 'POST', cloudDeviceId, '/state', { body }),

  async sendCommand(token: string, cloudDeviceId: string, command: DeviceMessage): Promise<unknown> {
    const answer = await sendToCloud({
      method: 'POST',
      path: pathOf(cloudDeviceId, '/command'),
      headers: createHeaders(token),
      body: command,
      timeout: connectionTimeouts.cloudRequest,
      returnsRefusals: true,
    });
    console.log('RESPONSE', answer.status);
    return answer.data;
  },

  /** Sends a request to one of the device's own paths, through the cloud. */
  sendRestCommand: (
    token: string,
    cloudDeviceId: string,
    request: RequestConfig & { data?: unknown; timeout?: number },
  ): Promise<unknown> =>
    requestFromDevice(token, 'POST', cloudDeviceId, '/rest/command', {
      body: request,
      timeout: connectionTimeouts.relay,
    }),

  getDeviceInfo: (token: string, cloudDeviceId: string): Promise<Outcome> =>
    outcomeOf(() => requestFromDevice(token, 'GET', cloudDeviceId, '/info')),

  getDevicePing: (token: string, cloudDeviceId: string): Promise<Outcome> =>
    outcomeOf(() =>
      requestFromDevice(token, 'GET', cloudDeviceId, '/ping', { timeout: connectionTimeouts.cloudPing }),
    ),

  updateFW: (token: string, cloudDeviceId: string, body: { url: string }): Promise<Outcome> =>
    outcomeOf(() =>
      requestFromCloud(token, 'POST', pathOf(cloudDeviceId, '/fwUpdate'), {
        body,
        timeout: connectionTimeouts.cloudUpdate,
      }),
    ),

  /** Registers a device, and returns the id that it gets in the cloud. */
  async addDeviceToSmo(
    token: string,
    { debugId, manufacturerId = '', ...device }: NewCloudDevice,
  ): Promise<{ id: string }> {
    const capabilities = [{ name: 'Brightness' }, { name: 'Power' }, { name: 'Color' }];
    const body = { ...device, manufacturerId, capabilities };
    return registeredDeviceSchema.parse(
      await requestFromCloud(token, 'POST', '/device', { body, requestId: debugId }),
    );
  },

  updateDevice: (token: string, cloudDeviceId: string, data: Partial<DeviceUpdate>): Promise<unknown> =>
    requestFromCloud(token, 'PUT', pathOf(cloudDeviceId), { body: data }),

  /** Returns the HTTP status. */
  async deleteDevice(token: string, cloudDeviceId: string): Promise<number> {
    const headers = createHeaders(token);
    return (await sendToCloud({ method: 'DELETE', path: pathOf(cloudDeviceId), headers })).status;
  },

  async requestBatchSystemInfo(
    token: string,
    body: { deviceIds: string[] },
  ): Promise<{ data: BatchSystemInfo[] }> {
    return {
      data: systemInfoListSchema.parse(
        await requestFromCloud(token, 'POST', '/device/info/devices', { body }),
      ),
    };
  },

  getDeviceHistory: (token: string, cloudDeviceId: string): Promise<unknown> =>
    requestFromCloud(token, 'GET', `/device/history/${encodeAsSegment(cloudDeviceId)}`),

  deleteDeviceHistory: (token: string, cloudDeviceId: string): Promise<unknown> =>
    requestFromCloud(token, 'DELETE', `/device/history/${encodeAsSegment(cloudDeviceId)}`),

  setDeviceGroupState: (token: string, list: GroupState[]): Promise<Outcome> =>
    outcomeOf(() => requestFromCloud(token, 'POST', '/device/group/state', { body: list })),

  sendGroupCommand: (token: string, list: GroupCommand[]): Promise<unknown> =>
    requestFromCloud(token, 'POST', '/device/group/command', { body: list }),

  /** Never rejects. Resolves to undefined if the commands didn't get through. */
  sendBatchCommand: (token: string, list: GroupCommand[]): Promise<BatchAnswer | undefined> =>
    requestFromCloud(token, 'POST', '/device/batch/command', { body: list }).then(
      (answer) => batchAnswerSchema.safeParse(answer).data,
      () => undefined,
    ),

  async syncDataFromCloud(token: string): Promise<SettingsDocument> {
    return readDocument(token, await requestFromCloud(token, 'GET', '/settings'));
  },

  /** The tag names the action that caused the upload. It is appended to the request id, for the cloud's log. */
  syncDataToCloud(token: string, data: SettingsDocument, tag?: string): Promise<unknown> {
    const requestId = tag ? `${crypto.randomUUID()}-${tag}` : undefined;
    return requestFromCloud(token, 'POST', '/settings', { body: completeSettings(token, data), requestId });
  },

  async getEffects(token: string): Promise<Effect[]> {
    const answer = await requestFromCloud(token, 'GET', '/effects');
    // Some clouds send an empty answer if no effects were ever saved. But an overloaded cloud may do so as well, so the
    // answer is accepted only if this phone has no saved effects.
    const isNothing = answer === null || answer === '';
    return effectListSchema.parse(isNothing && !hasSavedEffects(getState()) ? [] : answer);
  },
  saveAllEffects: (token: string, list: readonly Effect[]): Promise<unknown> =>
    requestFromCloud(token, 'POST', '/effects', { body: list }),
  addUpdateEffects: (token: string, list: readonly Effect[]): Promise<unknown> =>
    requestFromCloud(token, 'POST', '/effects/addUpdateEffects', { body: list }),
  addUpdateEffectsWithoutThirdParty: (token: string, list: readonly Effect[]): Promise<unknown> =>
    requestFromCloud(token, 'POST', '/effects/addUpdateEffectsWithoutThirdParty', { body: list }),
  deleteEffects: (token: string, ids: readonly number[]): Promise<unknown> =>
    requestFromCloud(token, 'DELETE', '/effects', { body: ids }),
};
