import { z } from 'zod';
import { maybe } from '#/core/maybe';
import type { FilterInfo } from '#/devices/devicesSlice';
import { text } from '#/devices/recordReader';
import { type SuccessAnswer, successSchema } from './cloudAnswers';
import { requestFromCloud } from './requestFromCloud';

const filterInfoSchema: z.ZodType<FilterInfo> = z.looseObject({
  validUntil: maybe(z.union([z.string(), z.number()])),
  modelNo: maybe(text),
});

/** Checks and registers the codes that are printed on the air purifier's filters. */
export const AirPuvraFilterStatusService = {
  /**
   * Encodes the code as a single path segment. It comes from a camera, and could otherwise address another endpoint.
   */
  async checkFilterCode(token: string, code: string): Promise<SuccessAnswer> {
    if (['', '.', '..'].includes(code)) return { success: false };
    const options = { returnsRefusals: true };
    return successSchema.parse(
      await requestFromCloud(token, 'POST', `/c/${encodeURIComponent(code)}`, options),
    );
  },

  /** Assigns a valid code to a device, and returns how long the filter lasts. */
  async createRelationWithFilterCodeAndLocalDeviceId(
    token: string,
    key: string,
    localDeviceId: string,
  ): Promise<FilterInfo> {
    const body = { key, localDeviceId };
    return filterInfoSchema.parse(await requestFromCloud(token, 'POST', '/qr-code-devices', { body }));
  },
};
