import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { getIsVanteriBlackSkinUser } from '#/core/appSlice';
import { navigationRef } from '#/core/navigation/navigation';
import { Route } from '#/core/navigation/routes';
import { ProductIds } from '#/core/productIds';
import { ThemeVariants } from '#/core/themes/themeVariants';
import { openStep } from './testing/openStep';

const { changeSkin } = vi.hoisted(() => ({ changeSkin: vi.fn() }));
vi.mock('./syncNewDevice', () => ({ syncNewDevice: async () => {} }));
vi.mock('#/ui/theme/useSkinChange', () => ({ useSkinChange: () => changeSkin }));

const { TOVRA_LIGHT, VANTERI } = ThemeVariants;
const ordinaryLamp = ProductIds.E27_RGB;
const vanteriLamp = '@pmr.vanteri.black.ledshield.rgb';

let home: ReturnType<typeof openTestControls>;
beforeEach(() => {
  vi.clearAllMocks();
  home = openTestControls();
});

// Vanteri is another brand, with its own skin for the app. Users can select this skin after they have set up a lamp of
// Vanteri. If they have no other lamps, the app selects it for them.
describe('the skin of the app', () => {
  it('stays the same after the setup of an ordinary lamp', async () => {
    await setUp(ordinaryLamp, { currentSkin: TOVRA_LIGHT });

    expect(changeSkin).not.toHaveBeenCalled();
    expect(canSelectVanteriSkin()).toBe(false);
  });

  it('becomes Vanteri’s after the setup of the user’s first lamp, if Vanteri made it', async () => {
    await setUp(vanteriLamp, { currentSkin: TOVRA_LIGHT });

    expect(changeSkin).toHaveBeenCalledExactlyOnceWith(VANTERI);
    expect(canSelectVanteriSkin()).toBe(true);
  });

  it('stays the same if the user already has an ordinary lamp', async () => {
    home.addDevice('old-lamp', {}, { productId: ordinaryLamp, onboardingComplete: true });

    await setUp(vanteriLamp, { currentSkin: TOVRA_LIGHT });

    expect(changeSkin).not.toHaveBeenCalled();
    expect(canSelectVanteriSkin()).toBe(true);
  });

  it('isn’t changed to Vanteri’s again if it already is', async () => {
    await setUp(vanteriLamp, { currentSkin: VANTERI });

    expect(changeSkin).not.toHaveBeenCalled();
    expect(canSelectVanteriSkin()).toBe(true);
  });
});

/** Finishes the setup of a new lamp. */
async function setUp(productId: string, { currentSkin }: { currentSkin: string }) {
  await openStep('FINISHED', { productId, themeId: currentSkin, home });
  await page.getByRole('button', { name: 'Finish setup' }).click();
  await expect.poll(() => navigationRef.getCurrentRoute()?.name).toBe(Route.TAB);
}

const canSelectVanteriSkin = () => getIsVanteriBlackSkinUser(home.store.getState());
