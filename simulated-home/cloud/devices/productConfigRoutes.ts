/*
 * Looks up a product's configuration by its exact id in a JSON file next to the code, and answers
 * 404 if there is none.
 */
import { readFile } from 'node:fs/promises';
import { HttpError, type Route } from '../../server/httpRouter.ts';
import type { Cloud } from '../cloud.ts';

const file = new URL('./productConfigs.json', import.meta.url);

/** Serves each product's features, and how apps display them. */
export const productConfigRoutes: readonly Route<Cloud>[] = [
  {
    method: 'GET',
    path: '/config/product/:productId',
    async handle({ params }) {
      // Read anew for each request, so changes to the file apply without a restart.
      const configs: { productId: string }[] = JSON.parse(await readFile(file, 'utf8'));
      const config = configs.find(({ productId }) => productId === params.productId);
      if (!config) throw new HttpError(404, 'Unknown product');
      return { json: config };
    },
  },
];
