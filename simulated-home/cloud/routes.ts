import type { Route } from '../httpRouter.ts';
import { accountRoutes } from './accountRoutes.ts';
import { fileRoutes } from './files.ts';
import { settingsRoutes } from './settingsRoutes.ts';
import type { Cloud } from './startCloud.ts';

/** The cloud's paths. */
export const cloudRoutes: readonly Route<Cloud>[] = [
  { method: 'GET', path: '/healthz', handle: () => ({ json: { status: 'ok' } }) },
  ...accountRoutes,
  ...settingsRoutes,
  ...fileRoutes,
];
