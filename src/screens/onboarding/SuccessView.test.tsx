import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { getIsVanteriBlackSkinUser } from '#/core/appSlice';
import { navigationRef } from '#/core/navigation/navigation';
import { Route } from '#/core/navigation/routes';
import { ProductIds } from '#/core/productIds';
import { ThemeVariants } from '#/core/themes/themeVariants';
import { openStep } from './testing/openStep';

const { changeSkin, syncNewDevice } = vi.hoisted(() => ({
  changeSkin: vi.fn(),
  syncNewDevice: vi.fn(async () => {}),
}));
vi.mock('./syncNewDevice', () => ({ syncNewDevice }));
vi.mock('#/ui/theme/useSkinChange', () => ({ useSkinChange: () => changeSkin }));

const NEW_DEVICE = 'new'; // the id that `openStep` gives to the device
const { TOVRA_LIGHT, VANTERI } = ThemeVariants;
const finishButton = page.getByRole('button', { name: 'Finish setup' });
const openRoute = () => navigationRef.getCurrentRoute()?.name;

beforeEach(() => vi.clearAllMocks());

describe('the end of a setup', () => {
  it('syncs the new device once, however often the button is pressed', async () => {
    let finishSync = () => {};
    syncNewDevice.mockReturnValueOnce(new Promise((resolve) => (finishSync = resolve)));
    await openStep('FINISHED', { productId: ProductIds.E27_RGB });
    const button = finishButton.element() as HTMLElement;

    button.click();
    button.click();
    await expect.element(finishButton).toHaveAttribute('aria-busy', 'true');
    button.click();
    finishSync();

    await expect.poll(openRoute).toBe(Route.TAB);
    expect(syncNewDevice).toHaveBeenCalledExactlyOnceWith(NEW_DEVICE);
  });

  it('leaves the skin as it is for an ordinary device', async () => {
    const { home } = await openStep('FINISHED', { productId: ProductIds.E27_RGB });

    await finishButton.click();

    await expect.poll(openRoute).toBe(Route.TAB);
    expect(changeSkin).not.toHaveBeenCalled();
    expect(getIsVanteriBlackSkinUser(home.store.getState())).toBe(false);
  });
});

// Vanteri has its own skin for the app. A user who sets up a device of Vanteri becomes a "skin user", who can choose that skin
// in the settings.
describe('the end of a setup for a device of the partner Vanteri', () => {
  const productId = '@pmr.vanteri.black.ledshield.rgb';

  it('applies Vanteri’s skin if the user has no other devices', async () => {
    const { home } = await openStep('FINISHED', { productId, themeId: TOVRA_LIGHT });

    await finishButton.click();

    await expect.poll(openRoute).toBe(Route.TAB);
    expect(getIsVanteriBlackSkinUser(home.store.getState())).toBe(true);
    expect(changeSkin).toHaveBeenCalledExactlyOnceWith(VANTERI);
  });

  it('leaves the skin as it is if the user has other devices', async () => {
    const home = openTestControls();
    home.addDevice('lamp', {}, { productId: ProductIds.E27_RGB, onboardingComplete: true });
    await openStep('FINISHED', { productId, home, themeId: TOVRA_LIGHT });

    await finishButton.click();

    await expect.poll(openRoute).toBe(Route.TAB);
    expect(getIsVanteriBlackSkinUser(home.store.getState())).toBe(true);
    expect(changeSkin).not.toHaveBeenCalled();
  });

  it('doesn’t apply the skin again if it is active', async () => {
    const { home } = await openStep('FINISHED', { productId, themeId: VANTERI });

    await finishButton.click();

    await expect.poll(openRoute).toBe(Route.TAB);
    expect(getIsVanteriBlackSkinUser(home.store.getState())).toBe(true);
    expect(changeSkin).not.toHaveBeenCalled();
  });
});
