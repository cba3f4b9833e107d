import { beforeEach, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { openScreen } from '#/control/testing/showScreens';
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
const ordinaryLamp = ProductIds.E27_RGB;
const vanteriLamp = '@pmr.vanteri.black.ledshield.rgb';
const { TOVRA_LIGHT, VANTERI } = ThemeVariants;

beforeEach(() => vi.clearAllMocks());

it('several clicks on the last button of a setup sync the new device only once', async () => {
  const slowSync = createDeferred<void>();
  syncNewDevice.mockReturnValueOnce(slowSync.promise);
  await openStep('FINISHED', { productId: ordinaryLamp });
  const button = finishButton.element() as HTMLElement;

  button.click();
  button.click(); // before the button has been rendered as busy
  await expect.element(finishButton).toHaveAttribute('aria-busy', 'true');
  button.click();
  slowSync.resolve();

  await expect.poll(openScreen).toBe(Route.TAB);
  expect(syncNewDevice).toHaveBeenCalledExactlyOnceWith('new'); // the id of the new device
});

// Vanteri is another brand, with its own skin for the app. Users can select this skin after they have set up a lamp of
// Vanteri. If they have no other lamps, the app selects it for them.
it.each([
  [
    'stays the same if the lamp is an ordinary one',
    { newLamp: ordinaryLamp, oldSkin: TOVRA_LIGHT, otherLamps: [], newSkins: [], canSelect: false },
  ],
  [
    'becomes Vanteri’s if the lamp is the user’s first, and Vanteri made it',
    { newLamp: vanteriLamp, oldSkin: TOVRA_LIGHT, otherLamps: [], newSkins: [VANTERI], canSelect: true },
  ],
  [
    'stays the same if the user already has an ordinary lamp',
    { newLamp: vanteriLamp, oldSkin: TOVRA_LIGHT, otherLamps: [ordinaryLamp], newSkins: [], canSelect: true },
  ],
  [
    'isn’t changed to Vanteri’s again if it already is',
    { newLamp: vanteriLamp, oldSkin: VANTERI, otherLamps: [], newSkins: [], canSelect: true },
  ],
])(
  'at the end of a setup, the skin of the app %s',
  async (_, { newLamp, oldSkin, otherLamps, newSkins, canSelect }) => {
    const home = openTestControls();
    for (const productId of otherLamps) home.addDevice(productId, {}, { productId });
    await openStep('FINISHED', { productId: newLamp, themeId: oldSkin, home });

    await finishButton.click();

    await expect.poll(openScreen).toBe(Route.TAB);
    expect(changeSkin.mock.calls.flat()).toEqual(newSkins);
    expect(getIsVanteriBlackSkinUser(home.store.getState())).toBe(canSelect);
  },
);
