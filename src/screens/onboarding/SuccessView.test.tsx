import { beforeEach, describe, expect, it, vi } from 'vitest';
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

beforeEach(() => vi.clearAllMocks());

describe('the button at the end of a setup', () => {
  it('syncs the new device only once after a double click', async () => {
    await openStep('FINISHED', { productId: ordinaryLamp });
    const button = finishButton.element() as HTMLElement;

    button.click();
    button.click();

    await expect.poll(openScreen).toBe(Route.TAB);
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

    await expect.poll(openScreen).toBe(Route.TAB);
    expect(syncNewDevice).toHaveBeenCalledOnce();
  });
});

// Vanteri is another brand, with its own skin for the app. Users can select this skin after they have set up a lamp of
// Vanteri. If they have no other lamps, the app selects it for them.
describe('at the end of a setup, the skin of the app', () => {
  const { TOVRA_LIGHT, VANTERI } = ThemeVariants;
  const vanteriLamp = '@pmr.vanteri.black.ledshield.rgb';

  let home: ReturnType<typeof openTestControls>;
  beforeEach(() => {
    home = openTestControls();
  });

  async function setUp(productId: string, { currentSkin }: { currentSkin: string }) {
    await openStep('FINISHED', { productId, themeId: currentSkin, home });
    await finishButton.click();
    await expect.poll(openScreen).toBe(Route.TAB);
  }
  const canSelectVanteriSkin = () => getIsVanteriBlackSkinUser(home.store.getState());

  it('stays the same if the lamp is an ordinary one', async () => {
    await setUp(ordinaryLamp, { currentSkin: TOVRA_LIGHT });

    expect(changeSkin).not.toHaveBeenCalled();
    expect(canSelectVanteriSkin()).toBe(false);
  });

  it('becomes Vanteri’s if the lamp is the user’s first, and Vanteri made it', async () => {
    await setUp(vanteriLamp, { currentSkin: TOVRA_LIGHT });

    expect(changeSkin).toHaveBeenCalledExactlyOnceWith(VANTERI);
    expect(canSelectVanteriSkin()).toBe(true);
  });

  it('stays the same if the user already has an ordinary lamp', async () => {
    home.addDevice('old-lamp', {}, { productId: ordinaryLamp });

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
