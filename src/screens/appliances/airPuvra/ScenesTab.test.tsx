import { beforeEach, describe, expect, it, vi } from 'vitest';
import { type Locator, page } from 'vitest/browser';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { registerScreens } from '#/core/navigation/screenNames';
import { openPurifiers, playingBaby } from './testing/openPurifiers';

vi.mock('#/core/navigation/navigation', { spy: true });

/** The ids of built-in scenarios. */
const MEETING = 202;
const BABY = 204;

describe('in the list of a purifier’s scenarios', () => {
  beforeEach(() => {
    vi.clearAllMocks();
    registerScreens({ [ModalRoute.EDIT_AIR_PUVRA_SCENE]: true });
    const home = openPurifiers();
    home.addPurifier('purifier', playingBaby);
    home.showScenes('purifier');
  });

  it('a click on the duration of "Meeting" opens the editor of "Meeting"', async () => {
    const duration = page.getByText('45 min.');

    await clickAt(duration);

    expectOpenEditor(MEETING);
  });

  it('a click on the remaining time of "Baby", which is playing, opens the editor of "Baby"', async () => {
    const remainingTime = page.getByText(/^59:\d\d min\.$/); // of 60 minutes

    await clickAt(remainingTime);

    expectOpenEditor(BABY);
  });
});

function expectOpenEditor(scenarioId: number) {
  expect(navigate).toHaveBeenCalledExactlyOnceWith(ModalRoute.EDIT_AIR_PUVRA_SCENE, { scenarioId });
}

/** Clicks where a text is. Without `force`, the click would fail, because the row receives it instead of the text. */
function clickAt(text: Locator) {
  return text.click({ force: true });
}
