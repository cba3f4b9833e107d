import { expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { openPurifiers, playingBaby } from './testing/openPurifiers';
import { PanelAndScenes } from './testing/PanelAndScenes';

// A purifier's screen has a power panel, and below it a row for each scenario. If all rows were rendered every second,
// phones would be slow.
it('while the scenario "Baby" counts down, only its row and the power panel are rendered again', async () => {
  const home = openPurifiers();
  home.addPurifier('purifier', playingBaby);

  let rendered = new Set<string>();
  home.show(<PanelAndScenes localDeviceId="purifier" onRender={(part) => rendered.add(part)} />);
  await expect.element(countdownOfBaby).toBeVisible();
  expect([...rendered].sort()).toEqual([
    'baby',
    'deodorizing',
    'good_morning',
    'home_way',
    'meeting',
    'power panel',
    'smoking',
  ]);

  rendered = new Set();
  await untilNextSecond();
  await untilNextSecond(); // because the row may count down a moment before the panel
  expect([...rendered].sort()).toEqual(['baby', 'power panel']);
});

const countdownOfBaby = page.getByText(/^59:\d\d min\.$/); // from 60 minutes

async function untilNextSecond() {
  const shownTime = () => countdownOfBaby.element().textContent;
  const previousTime = shownTime();
  await expect.poll(shownTime).not.toBe(previousTime);
}
