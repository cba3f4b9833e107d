/*
 * Checks that the layout depends on the height of the screen and not on the visible height, which
 * a keyboard reduces. A small component prints both, so one expected text covers the reported
 * height and the chosen layout.
 */
import { Text, useWindowDimensions } from 'react-native';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { renderInKit } from './kitPage/renderInKit';
import { setScreenSize } from './testing/setScreenSize';
import { useLandscapeLayout } from './useLandscapeLayout';

test('a phone that is held sideways gets the landscape layout', async () => {
  await setScreenSize({ width: 640, height: 360 });
  renderInKit(<VisibleHeightAndLayout />);

  await expect.element(page.getByText('360 points visible, landscape layout')).toBeVisible();
});

test('a keyboard that covers part of the page doesn’t switch to the landscape layout', async () => {
  await setScreenSize({ width: 360, height: 640 });
  renderInKit(<VisibleHeightAndLayout />);
  // The component has to be mounted before the keyboard opens, or it would miss the resize event.
  await expect.element(page.getByText('640 points visible, upright layout')).toBeVisible();

  // 340 is below the limit of 480, so a layout based on the visible height would switch here.
  openKeyboard({ visibleHeight: 340 }); // what is visible is now wider than high

  await expect.element(page.getByText('340 points visible, upright layout')).toBeVisible();
});

function VisibleHeightAndLayout() {
  const { height } = useWindowDimensions();
  const layout = useLandscapeLayout() ? 'landscape' : 'upright';
  return <Text>{`${height} points visible, ${layout} layout`}</Text>;
}

/** Reports a smaller visible part of the page, as browsers do when a keyboard opens. */
function openKeyboard({ visibleHeight }: { visibleHeight: number }) {
  // The height has to be replaced before the event, because listeners read it when the event
  // arrives.
  const height = vi.spyOn(VisualViewport.prototype, 'height', 'get').mockReturnValue(visibleHeight);
  onTestFinished(() => height.mockRestore());
  visualViewport!.dispatchEvent(new Event('resize'));
}
