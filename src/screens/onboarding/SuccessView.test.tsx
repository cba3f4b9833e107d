import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { navigationRef } from '#/core/navigation/navigation';
import { Route } from '#/core/navigation/routes';
import { ProductIds } from '#/core/productIds';
import { createDeferred } from '#/core/testing/createDeferred';
import { openStep } from './testing/openStep';

const { syncNewDevice } = vi.hoisted(() => ({ syncNewDevice: vi.fn(async () => {}) }));
vi.mock('./syncNewDevice', () => ({ syncNewDevice }));

const finishButton = page.getByRole('button', { name: 'Finish setup' });
const openRoute = () => navigationRef.getCurrentRoute()?.name;

beforeEach(() => vi.clearAllMocks());

describe('the button at the end of a setup', () => {
  it('syncs the new device only once after a double click', async () => {
    await openStep('FINISHED', { productId: ProductIds.E27_RGB });
    const button = finishButton.element() as HTMLElement;

    button.click();
    button.click();

    await expect.poll(openRoute).toBe(Route.TAB);
    expect(syncNewDevice).toHaveBeenCalledExactlyOnceWith('new'); // the id of the new device
  });

  it('ignores clicks during a slow sync', async () => {
    const slowSync = createDeferred<void>();
    syncNewDevice.mockReturnValueOnce(slowSync.promise);
    await openStep('FINISHED', { productId: ProductIds.E27_RGB });
    const button = finishButton.element() as HTMLElement;
    button.click();
    await expect.element(finishButton).toHaveAttribute('aria-busy', 'true');

    button.click();
    slowSync.resolve();

    await expect.poll(openRoute).toBe(Route.TAB);
    expect(syncNewDevice).toHaveBeenCalledOnce();
  });
});
