import { beforeEach, describe, expect, it, vi } from 'vitest';
import { openTestControls } from '#/control/testing/openTestControls';
import { getOpenScreen } from '#/control/testing/showScreens';
import { getIsVanteriBlackSkinUser } from '#/core/appSlice';
import { Route } from '#/core/navigation/routes';
import { ProductIds } from '#/core/productIds';
import { getState } from '#/core/store/storeAccess';
import { createDeferred } from '#/core/testing/createDeferred';
import { ThemeVariants } from '#/core/themes/themeVariants';
import { button } from '#/ui/testing/button';
import { openStep, type Situation } from './testing/openStep';

const { syncNewDevice, changeSkin } = vi.hoisted(() => ({
  syncNewDevice: vi.fn(async () => {}),
  changeSkin: vi.fn(),
}));
vi.mock('./syncNewDevice', () => ({ syncNewDevice }));
vi.mock('#/ui/theme/useSkinChange', () => ({ useSkinChange: () => changeSkin }));

const finishButton = button('Finish setup');
beforeEach(() => vi.clearAllMocks());

it('the last button of a setup syncs the new device only once, even after a double click', async () => {
  const slowSync = createDeferred<void>();
  syncNewDevice.mockReturnValueOnce(slowSync.promise);
  await openStep('FINISHED');
  const element = finishButton.element() as HTMLElement;

  element.click();
  element.click();
  await expect.element(finishButton).toHaveAttribute('aria-busy', 'true'); // The user sees that the sync is running.
  slowSync.resolve();

  await expect.poll(getOpenScreen).toBe(Route.TAB);
  expect(syncNewDevice).toHaveBeenCalledExactlyOnceWith('new'); // the id of the new device
});

// Vanteri is another brand, with its own skin for the app. Users can select this skin once they have a lamp of Vanteri's.
describe('after a setup, Vanteri’s skin', () => {
  const VANTERI_LAMP = '@pmr.vanteri.black.ledshield.rgb';
  const ORDINARY_LAMP = ProductIds.E27_RGB;
  const { VANTERI } = ThemeVariants;

  const canSelectSkin = () => getIsVanteriBlackSkinUser(getState());

  async function finishSetup(situation: Situation) {
    await openStep('FINISHED', situation);
    await finishButton.click();
    await expect.poll(getOpenScreen).toBe(Route.TAB);
  }

  it('is applied if the user’s first lamp is one of Vanteri’s', async () => {
    await finishSetup({ productId: VANTERI_LAMP });

    expect(changeSkin).toHaveBeenCalledExactlyOnceWith(VANTERI);
    expect(canSelectSkin()).toBe(true);
  });

  it('isn’t applied if the user already has an ordinary lamp', async () => {
    const home = openTestControls();
    home.addDevice('other lamp', {}, { productId: ORDINARY_LAMP });

    await finishSetup({ productId: VANTERI_LAMP, home });

    expect(changeSkin).not.toHaveBeenCalled();
    expect(canSelectSkin()).toBe(true);
  });

  it('isn’t applied again if the app already has it', async () => {
    await finishSetup({ productId: VANTERI_LAMP, themeId: VANTERI });

    expect(changeSkin).not.toHaveBeenCalled();
    expect(canSelectSkin()).toBe(true);
  });

  it('can’t be selected if the new lamp is an ordinary one', async () => {
    await finishSetup({ productId: ORDINARY_LAMP });

    expect(changeSkin).not.toHaveBeenCalled();
    expect(canSelectSkin()).toBe(false);
  });
});
