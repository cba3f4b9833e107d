/*
 * Joins the routes of all areas of the cloud into one list for the HTTP router. Each area keeps
 * its routes in its own module, and they get the cloud they work on through the type parameter of
 * Route.
 */
import type { Route } from '../server/httpRouter.ts';
import { accountRoutes } from './accounts/accountRoutes.ts';
import { mailRoutes } from './accounts/mailRoutes.ts';
import type { Cloud } from './cloud.ts';
import { deviceRoutes } from './devices/deviceRoutes.ts';
import { filterRoutes } from './devices/filterRoutes.ts';
import { firmwareRoutes } from './devices/firmwareRoutes.ts';
import { productConfigRoutes } from './devices/productConfigRoutes.ts';
import { fileRoutes } from './fileRoutes.ts';
import { legalRoutes } from './pages/legalRoutes.ts';
import { websiteRoutes } from './pages/websiteRoutes.ts';
import { alexaRoutes } from './services/alexaRoutes.ts';
import { automationRoutes } from './services/automationRoutes.ts';
import { effectRoutes } from './services/effectRoutes.ts';
import { settingsRoutes } from './services/settingsRoutes.ts';
import { weatherRoutes } from './services/weatherRoutes.ts';

/**
 * The groups are copied when this module loads, so a route that is added to a group's array later
 * doesn't appear here. The health check reads nothing from the cloud and gives the same answer
 * whatever data is stored.
 */
export const cloudRoutes: readonly Route<Cloud>[] = [
  { method: 'GET', path: '/healthz', handle: () => ({ json: { status: 'ok' } }) },
  ...accountRoutes,
  ...mailRoutes,
  ...settingsRoutes,
  ...effectRoutes,
  ...deviceRoutes,
  ...filterRoutes,
  ...firmwareRoutes,
  ...productConfigRoutes,
  ...automationRoutes,
  ...weatherRoutes,
  ...alexaRoutes,
  ...legalRoutes,
  ...websiteRoutes,
  ...fileRoutes,
];
