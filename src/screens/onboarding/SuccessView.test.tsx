import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { getIsVanteriBlackSkinUser } from '#/core/appSlice';
import { navigationRef } from '#/core/navigation/navigation';
import { Route } from '#/core/navigation/routes';
import { ProductIds } from '#/core/productIds';
import { createDeferred } from '#/core/testing/createDeferred';
import { ThemeVariants } from '#/core/themes/themeVariants';
import { openStep } from './testing/openStep';

const { changeSkin, syncNewDevice } = vi.hoisted(() => ({
  changeSkin: vi.fn(),
  syncNewDevice: vi.fn(async () => {}),
}));
vi.mock('./syncNewDevice', () => ({ syncNewDevice }));
vi.mock('#/ui/theme/useSkinChange', () => ({ useSkinChange: () => changeSkin }));

const { TOVRA_LIGHT, VANTERI } = ThemeVariants;
const finishButton = page.getByRole('button', { name: 'Finish setup' });
const openRoute = () => navigationRef.getCurrentRoute()?.name;
const ordinaryLamp = ProductIds.E27_RGB;

beforeEach(() => vi.clearAllMocks());

describe('the end of a setup', () => {
  it('syncs the new device only once after a double click', async () => {
    await openStep('FINISHED', { productId: ordinaryLamp });
    const button = finishButton.element() as HTMLElement;

    button.click();
    button.click();

    await expect.poll(openRoute).toBe(Route.TAB);
    expect(syncNewDevice).toHaveBeenCalledExactlyOnceWith('new'); // the id of the new device
  });

  it('ignores clicks during a slow sync', async () => {
    const slowSync = createDeferred<void>();
    syncNewDevice.mockReturnValueOnce(slowSync.promise);
    await openStep('FINISHED', { productId: ordinaryLamp });
    const button = finishButton.element() as HTMLElement;
    button.click();
    await expect.element(finishButton).toHaveAttribute('aria-busy', 'true');

    button.click();
    slowSync.resolve();

    await expect.poll(openRoute).toBe(Route.TAB);
    expect(syncNewDevice).toHaveBeenCalledOnce();
  });
});

// The partner Vanteri has its own skin for the app. Users who have set up a device of Vanteri can select it.
describe('the skin after the setup', () => {
  const vanteriShield = '@pmr.vanteri.black.ledshield.rgb';

  it('stays the same for an ordinary lamp', async () => {
    const { home } = await openStep('FINISHED', { productId: ordinaryLamp });

    await finishButton.click();

    await expect.poll(openRoute).toBe(Route.TAB);
    expect(changeSkin).not.toHaveBeenCalled();
    expect(canSelectVanteriSkin(home)).toBe(false);
  });

  it('becomes Vanteri’s if the user has only a device of Vanteri', async () => {
    const { home } = await openStep('FINISHED', { productId: vanteriShield, themeId: TOVRA_LIGHT });

    await finishButton.click();

    await expect.poll(openRoute).toBe(Route.TAB);
    expect(changeSkin).toHaveBeenCalledExactlyOnceWith(VANTERI);
    expect(canSelectVanteriSkin(home)).toBe(true);
  });

  it('stays the same if the user also has an ordinary lamp', async () => {
    const home = openTestControls();
    home.addDevice('lamp', {}, { productId: ordinaryLamp, onboardingComplete: true });
    await openStep('FINISHED', { productId: vanteriShield, themeId: TOVRA_LIGHT, home });

    await finishButton.click();

    await expect.poll(openRoute).toBe(Route.TAB);
    expect(changeSkin).not.toHaveBeenCalled();
    expect(canSelectVanteriSkin(home)).toBe(true);
  });

  it('isn’t applied again if it is already Vanteri’s', async () => {
    const { home } = await openStep('FINISHED', { productId: vanteriShield, themeId: VANTERI });

    await finishButton.click();

    await expect.poll(openRoute).toBe(Route.TAB);
    expect(changeSkin).not.toHaveBeenCalled();
    expect(canSelectVanteriSkin(home)).toBe(true);
  });

  const canSelectVanteriSkin = (home: ReturnType<typeof openTestControls>) =>
    getIsVanteriBlackSkinUser(home.store.getState());
});
