import { describe, expect, it } from 'vitest';
import { cloudRoutes } from './cloud/cloudRoutes.ts';
import { findProduct } from './devices/products.ts';
import { findRoute } from './server/httpRouter.ts';
import { devicesPage, readSection } from './testing/devicesPage.ts';

// The page docs/devices.md is complete: it names everything that devices and the cloud understand.

describe('the section about', () => {
  /** Whether a section has this name between backticks or quotation marks. */
  const isMentioned = (heading: string, name: string) =>
    new RegExp(`[\`"]${name}[\`"]`).test(readSection(heading));

  it.each([
    { section: 'Lamps', productId: '@tovra.lighting.tr-vqmx5.rgbcw' },
    { section: 'Air purifier', productId: '@tovra.cleaning.airpurifier1' },
    { section: 'Robot vacuum', productId: '@tovra.cleaning.zr2' },
  ])('$section mentions every field of the device', ({ section, productId }) => {
    const { behaviour, state } = findProduct(productId);

    const fields = Object.keys({ ...behaviour.writableFields, ...state });
    expect(fields.filter((field) => !isMentioned(section, field))).toEqual([]);
  });

  it('"Pet fountain" mentions every path of a fountain', () => {
    const { records: paths } = findProduct('@tovra.drinu');

    expect(paths).toContain('settings');
    expect(paths!.filter((path) => !isMentioned('Pet fountain', path))).toEqual([]);
  });
});

describe('the calls to the cloud', () => {
  const NOT_FOR_APPS = [
    '/healthz', // for monitoring
    '/firmware', // for a script, which has its own documentation
    // Pages that open in a browser:
    '/mailbox',
    '/website',
    '/shop',
    '/auth/confirm',
    '/auth/reset',
    '/alexa/consent',
    '/alexa/app',
    '/alexa/redirect',
  ];
  const isForApps = (path: string) =>
    !NOT_FOR_APPS.some((start) => path === start || path.startsWith(`${start}/`));

  it('are all on the page if they are for apps', () => {
    const calls = devicesPage
      .replaceAll(/\{[A-Z][\w ]+\}/g, 'id') // such as {Sofa lamp}
      .matchAll(/(?<method>GET|POST|PUT|DELETE) (?<path>\/[^\s`?]+)/g);
    const mentioned = [...calls].map(
      ({ groups }) => findRoute(cloudRoutes, groups!.method!, groups!.path!)?.route,
    );

    const missing = cloudRoutes.filter((route) => !mentioned.includes(route) && isForApps(route.path));

    expect(missing.map(({ method, path }) => `${method} ${path}`)).toEqual([]);
  });
});
