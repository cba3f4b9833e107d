import type { Route } from '../httpRouter.ts';
import { fileRoutes } from './files.ts';
import type { Cloud } from './startCloud.ts';

/** The cloud's paths. */
export const cloudRoutes: readonly Route<Cloud>[] = [
  { method: 'GET', path: '/healthz', handle: () => ({ json: { status: 'ok' } }) },
  ...fileRoutes,
];
