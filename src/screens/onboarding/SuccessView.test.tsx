import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { getOpenScreen } from '#/control/testing/showScreens';
import { getIsVanteriBlackSkinUser } from '#/core/appSlice';
import { Route } from '#/core/navigation/routes';
import { ProductIds } from '#/core/productIds';
import { createDeferred } from '#/core/testing/createDeferred';
import { ThemeVariants } from '#/core/themes/themeVariants';
import { openStep } from './testing/openStep';

const { syncNewDevice, changeSkin } = vi.hoisted(() => ({
  syncNewDevice: vi.fn(async () => {}),
  changeSkin: vi.fn(),
}));
vi.mock('./syncNewDevice', () => ({ syncNewDevice }));
vi.mock('#/ui/theme/useSkinChange', () => ({ useSkinChange: () => changeSkin }));

const finishButton = page.getByRole('button', { name: 'Finish setup' });
beforeEach(() => vi.clearAllMocks());

describe('the last button of a setup syncs the new device only once', () => {
  let slowSync: ReturnType<typeof createDeferred<void>>;
  const click = () => (finishButton.element() as HTMLElement).click();

  beforeEach(async () => {
    slowSync = createDeferred();
    syncNewDevice.mockReturnValueOnce(slowSync.promise);
    await openStep('FINISHED');
  });

  it('if the user double-clicks it, before it looks busy', async () => {
    click();
    click();

    slowSync.resolve();
    await expect.poll(getOpenScreen).toBe(Route.TAB);
    expect(syncNewDevice).toHaveBeenCalledExactlyOnceWith('new'); // the id of the new device
  });

  it('if the user clicks it again while it is busy', async () => {
    click();
    await expect.element(finishButton).toHaveAttribute('aria-busy', 'true');
    click();

    slowSync.resolve();
    await expect.poll(getOpenScreen).toBe(Route.TAB);
    expect(syncNewDevice).toHaveBeenCalledExactlyOnceWith('new'); // the id of the new device
  });
});

// Vanteri is another brand, with its own skin for the app.
describe('at the end of a setup, Vanteri’s skin', () => {
  const vanteriLamp = '@pmr.vanteri.black.ledshield.rgb';
  const { TOVRA_LIGHT, VANTERI } = ThemeVariants;
  let home: ReturnType<typeof openTestControls>;
  beforeEach(() => {
    home = openTestControls();
  });

  const canSelectVanteri = () => getIsVanteriBlackSkinUser(home.store.getState());

  async function finishSetup() {
    await finishButton.click();
    await expect.poll(getOpenScreen).toBe(Route.TAB);
  }

  it('becomes the skin of the app if the new lamp is the user’s first, and Vanteri made it', async () => {
    await openStep('FINISHED', { productId: vanteriLamp, themeId: TOVRA_LIGHT, home });
    await finishSetup();

    expect(changeSkin.mock.calls).toEqual([[VANTERI]]);
    expect(canSelectVanteri()).toBe(true);
  });

  it('can only be selected if the user already has an ordinary lamp', async () => {
    home.addDevice('ordinary-lamp', {}, { productId: ProductIds.E27_RGB });
    await openStep('FINISHED', { productId: vanteriLamp, themeId: TOVRA_LIGHT, home });
    await finishSetup();

    expect(changeSkin).not.toHaveBeenCalled();
    expect(canSelectVanteri()).toBe(true);
  });

  it('isn’t applied again if the app already has it', async () => {
    await openStep('FINISHED', { productId: vanteriLamp, themeId: VANTERI, home });
    await finishSetup();

    expect(changeSkin).not.toHaveBeenCalled();
    expect(canSelectVanteri()).toBe(true);
  });

  it('can’t be selected if the new lamp is an ordinary one', async () => {
    await openStep('FINISHED', { productId: ProductIds.E27_RGB, themeId: TOVRA_LIGHT, home });
    await finishSetup();

    expect(changeSkin).not.toHaveBeenCalled();
    expect(canSelectVanteri()).toBe(false);
  });
});
