import { appService } from '#/core/requests/appService';
import { type ProductConfig, productConfigSchema } from './productConfig';

/** Asks the cloud for a product's configuration; absent when nothing has changed there. */
export async function fetchDeviceConfig(productId: string): Promise<ProductConfig | undefined> {
  const answer = await appService.getDeviceConfig(productId);
  return answer === undefined ? undefined : productConfigSchema.parse(answer);
}
