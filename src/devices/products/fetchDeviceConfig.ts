import { appService } from '#/core/requests/appService';
import { type ProductConfig, productConfigSchema } from './productConfig';

/** Resolves to undefined if the configuration hasn't changed. */
export async function fetchDeviceConfig(productId: string): Promise<ProductConfig | undefined> {
  const answer = await appService.getDeviceConfig(productId);
  return answer === undefined ? undefined : productConfigSchema.parse(answer);
}
