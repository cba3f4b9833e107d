/*
 * Checks the header and the landscape check on a viewport of 360 by 640. The viewport is set once
 * for the whole module, and the tests render through `renderInKit` and look at real elements. The
 * last test fakes a lower visual viewport and restores it when it finishes.
 */
import { Text, useWindowDimensions, View } from 'react-native';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';

// Text sizes are calculated from the screen's size when their module is loaded, so the size is set first.
await page.viewport(360, 640);
/**
 * These imports are dynamic because static ones would be evaluated before the viewport is set.
 */
const { Header } = await import('./Header');
const { renderInKit } = await import('./kitPage/renderInKit');
const { useLandscapeLayout } = await import('./useLandscapeLayout');

test('a header with the weather is as high as those of the other tabs', async () => {
  renderInKit(
    <>
      <Header headline="Home" weatherInfo={{ symbolCode: 'rain', airTemperature: 3 }} />
      <Header headline="Schedules" />
    </>,
  );
  await expect.element(page.getByText('3°C')).toBeVisible();
  const [home, schedules] = ['Home', 'Schedules'].map(
    (name) => page.getByRole('heading', { name }).element().parentElement!.offsetHeight,
  );
  expect(home).toBe(schedules);
});

test('the weather is hidden if the headline would get too small next to it', async () => {
  const show = (width: number) =>
    renderInKit(
      <Header
        headline="Zuhause"
        weatherInfo={{ airTemperature: 3 }}
        rightElement={<View style={{ width }} />}
      />,
    );
  show(80);
  await expect.element(page.getByText('3°C')).toBeVisible();
  // Only the width of the right element differs from the render above, so the weather has to give
  // way to these 80 extra points.
  show(160);
  await expect.element(page.getByText('3°C')).not.toBeInTheDocument();
  await expect.element(page.getByRole('heading')).toHaveStyle({ fontSize: '28px' });
});

const Layout = () => (
  <Text>{`${useWindowDimensions().height} points, ${useLandscapeLayout() ? 'low' : 'upright'}`}</Text>
);

test('a keyboard that covers part of the page doesn’t switch to the landscape layout', async () => {
  renderInKit(<Layout />);
  await expect.element(page.getByText('640 points, upright')).toBeVisible();
  const height = vi.spyOn(VisualViewport.prototype, 'height', 'get').mockReturnValue(340);
  onTestFinished(() => height.mockRestore());
  // Replacing the getter notifies nobody, so this event has to announce the new height. The page
  // is then lower (340) than it is wide (360), and still has to count as upright.
  visualViewport!.dispatchEvent(new Event('resize'));
  await expect.element(page.getByText('340 points, upright')).toBeVisible();
});
