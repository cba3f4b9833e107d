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
const ordinaryLamp = ProductIds.E27_RGB;
const vanteriLamp = '@pmr.vanteri.black.ledshield.rgb';
const { TOVRA_LIGHT, VANTERI } = ThemeVariants;

beforeEach(() => vi.clearAllMocks());

describe('the last button of a setup syncs the new device only once', () => {
  let slowSync: ReturnType<typeof createDeferred<void>>;
  const click = () => (finishButton.element() as HTMLElement).click();

  beforeEach(async () => {
    slowSync = createDeferred();
    syncNewDevice.mockReturnValueOnce(slowSync.promise);
    await openStep('FINISHED', { productId: ordinaryLamp });
  });

  it('if the user double-clicks it, before it looks busy', async () => {
    click();
    click();

    await expectOneSync();
  });

  it('if the user clicks it again while it is busy', async () => {
    click();
    await expect.element(finishButton).toHaveAttribute('aria-busy', 'true');
    click();

    await expectOneSync();
  });

  async function expectOneSync() {
    slowSync.resolve();
    await expect.poll(getOpenScreen).toBe(Route.TAB);
    expect(syncNewDevice).toHaveBeenCalledExactlyOnceWith('new'); // the id of the new device
  }
});

interface SkinChange {
  newLamp: string;
  /** The usual skin by default. */
  oldSkin?: string;
  /** None by default. */
  otherLamps?: string[];
  newSkins: string[];
  /** Whether the user can select Vanteri's skin afterwards. */
  canSelect: boolean;
}

// Vanteri is another brand, with its own skin for the app. Users can select this skin after they have set up a lamp of
// Vanteri. If they have no other lamps, the app selects it for them.
it.each<[string, SkinChange]>([
  [
    'stays the same if the lamp is an ordinary one',
    { newLamp: ordinaryLamp, newSkins: [], canSelect: false },
  ],
  [
    'becomes Vanteri’s if the lamp is the user’s first, and Vanteri made it',
    { newLamp: vanteriLamp, newSkins: [VANTERI], canSelect: true },
  ],
  [
    'stays the same if the user already has an ordinary lamp',
    { newLamp: vanteriLamp, otherLamps: [ordinaryLamp], newSkins: [], canSelect: true },
  ],
  [
    'isn’t changed to Vanteri’s again if it already is',
    { newLamp: vanteriLamp, oldSkin: VANTERI, newSkins: [], canSelect: true },
  ],
])(
  'at the end of a setup, the skin of the app %s',
  async (_, { newLamp, oldSkin = TOVRA_LIGHT, otherLamps = [], newSkins, canSelect }) => {
    const home = openTestControls();
    for (const productId of otherLamps) home.addDevice(productId, {}, { productId });
    await openStep('FINISHED', { productId: newLamp, themeId: oldSkin, home });

    await finishButton.click();

    await expect.poll(getOpenScreen).toBe(Route.TAB);
    expect(changeSkin.mock.calls.flat()).toEqual(newSkins);
    expect(getIsVanteriBlackSkinUser(home.store.getState())).toBe(canSelect);
  },
);
