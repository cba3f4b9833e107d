/*
 * Requests one product's configuration and returns it only after the schema has accepted it.
 */
import { v4 as uuid } from 'uuid';
import { getApiEndpoint } from '#/core/environment';
import { RequestFailure, requestJson } from '#/core/request';
import { encodeForPath } from '#/core/requestPath';
import { type ProductConfig, productConfigSchema } from './productConfig';

/** Asks the cloud for a product's configuration; absent when it says that nothing has changed. */
export async function fetchDeviceConfig(productId: string): Promise<ProductConfig | undefined> {
  const path = encodeForPath(productId);
  try {
    const { data } = await requestJson({
      method: 'GET',
      url: `${await getApiEndpoint()}/config/product/${path}`,
      headers: { 'X-Request-Id': uuid(), 'Cache-Control': 'no-cache' },
    });
    return productConfigSchema.parse(data);
  } catch (error) {
    // A 304 arrives as a `RequestFailure`, so it has to be picked out here. Other failures,
    // including an answer that the schema rejects, reach the caller.
    if (error instanceof RequestFailure && error.answer?.status === 304) return undefined;
    throw error;
  }
}
