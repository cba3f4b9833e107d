import { z } from 'zod';
import { maybe } from '#/core/maybe';
import type { FilterInfo } from '#/devices/devicesSlice';
import { text } from '#/devices/recordReader';
import { askCloud } from './askCloud';
import { type SuccessAnswer, successSchema } from './cloudAnswers';

const filterInfoSchema: z.ZodType<FilterInfo> = z.looseObject({
  validUntil: maybe(z.union([z.string(), z.number()])),
  modelNo: maybe(text),
});

/** The codes printed on the filters of the air purifier. */
export const AirPuvraFilterStatusService = {
  /** The code comes from a camera: it must stay one piece of the path, or the token goes elsewhere. */
  async checkFilterCode(token: string, code: string): Promise<SuccessAnswer> {
    if (['', '.', '..'].includes(code)) return { success: false };
    const question = { readsRefusals: true };
    return successSchema.parse(await askCloud(token, 'POST', `/c/${encodeURIComponent(code)}`, question));
  },

  /** Binds a valid code to a device and answers how long the filter lasts. */
  async createRelationWithFilterCodeAndLocalDeviceId(
    token: string,
    key: string,
    localDeviceId: string,
  ): Promise<FilterInfo> {
    const body = { key, localDeviceId };
    return filterInfoSchema.parse(await askCloud(token, 'POST', '/qr-code-devices', { body }));
  },
};
