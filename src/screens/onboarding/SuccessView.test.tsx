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

it('the last button of a setup syncs the new device only once, no matter how often it is pressed', async () => {
  const slowSync = createDeferred<void>();
  syncNewDevice.mockReturnValueOnce(slowSync.promise);
  await openStep('FINISHED');
  const button = finishButton.element() as HTMLElement;

  button.click();
  button.click(); // a double click, before the button looks busy
  await expect.element(finishButton).toHaveAttribute('aria-busy', 'true');
  expect(syncNewDevice).toHaveBeenCalledOnce();
  button.click();
  slowSync.resolve();

  await expect.poll(getOpenScreen).toBe(Route.TAB);
  expect(syncNewDevice).toHaveBeenCalledExactlyOnceWith('new'); // the id of the new device
});

// Vanteri is another brand, with its own skin for the app. `canSelect` says whether the user can select this skin in the
// settings after the setup.
describe('at the end of a setup, Vanteri’s skin', () => {
  const VANTERI_LAMP = '@pmr.vanteri.black.ledshield.rgb';
  const ORDINARY_LAMP = ProductIds.E27_RGB;
  const { TOVRA_LIGHT, VANTERI } = ThemeVariants;
  const firstLampOfVanteri = { newLamp: VANTERI_LAMP, hasOtherLamp: false, skinBefore: TOVRA_LIGHT };

  it.each([
    [
      'is applied if the user’s first lamp is one of Vanteri’s',
      { setup: firstLampOfVanteri, canSelect: true, appliedSkins: [VANTERI] },
    ],
    [
      'can only be selected in the settings if the user already has an ordinary lamp',
      { setup: { ...firstLampOfVanteri, hasOtherLamp: true }, canSelect: true, appliedSkins: [] },
    ],
    [
      'isn’t applied again if the app already has it',
      { setup: { ...firstLampOfVanteri, skinBefore: VANTERI }, canSelect: true, appliedSkins: [] },
    ],
    [
      'can’t be selected if the new lamp is an ordinary one',
      { setup: { ...firstLampOfVanteri, newLamp: ORDINARY_LAMP }, canSelect: false, appliedSkins: [] },
    ],
  ])('%s', async (_, { setup: { newLamp, hasOtherLamp, skinBefore }, canSelect, appliedSkins }) => {
    const home = openTestControls();
    if (hasOtherLamp) home.addDevice('other lamp', {}, { productId: ORDINARY_LAMP });
    await openStep('FINISHED', { productId: newLamp, home, themeId: skinBefore });

    await finishButton.click();
    await expect.poll(getOpenScreen).toBe(Route.TAB);

    expect(getIsVanteriBlackSkinUser(home.store.getState())).toBe(canSelect);
    expect(changeSkin.mock.calls.flat()).toEqual(appliedSkins);
  });
});
