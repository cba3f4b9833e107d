/*
 * Runs `fetchDeviceConfig` against a fake cloud to check that the schema drops single entries it
 * can't read instead of rejecting the whole answer.
 */
import { expect, it, vi } from 'vitest';
import { fakeCloud } from '#/core/requests/testing/fakeCloud';
import { fetchDeviceConfig } from './fetchDeviceConfig';

vi.mock('#/platform/http', () => import('#/core/requests/testing/fakeCloud'));
vi.mock('#/platform/storage', () => import('#/core/testing/fakeStorage'));

it('parts that only newer apps know are left out of a product’s configuration', async () => {
  const product = { productId: 'lamp', deviceTypeId: 'light' };
  const power = { trait: '@core/traits/power', msg_key: 'power_on' };
  const tile = { widget: '@pmr/widget/lamp', category: 'homescreen' };
  // The unknown trait has no `msg_key` and the unknown widget has no `category`. Both fields are
  // required, so these two entries are dropped.
  fakeCloud.respond.mockResolvedValue({
    body: {
      ...product,
      deviceTraits: [{ trait: 'of a newer app' }, power],
      widgets: [tile, { widget: 'of a newer app' }],
    },
  });

  expect(await fetchDeviceConfig('lamp')).toEqual({ ...product, deviceTraits: [power], widgets: [tile] });
});
