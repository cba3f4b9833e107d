import { Text, useWindowDimensions, View } from 'react-native';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';

// Text sizes follow the screen on which the app starts, so its code comes after the phone.
await page.viewport(360, 640);
const { Header } = await import('./Header');
const { renderInKit } = await import('./kitPage/renderInKit');
const { useLowScreen } = await import('./useLowScreen');

test('the weather makes no header higher than those of the other tabs', async () => {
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

test('the weather leaves a headline its size where too much stands beside it', async () => {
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
  show(160);
  await expect.element(page.getByText('3°C')).not.toBeInTheDocument();
  await expect.element(page.getByRole('heading')).toHaveStyle({ fontSize: '28px' });
});

const Layout = () => (
  <Text>{`${useWindowDimensions().height} points, ${useLowScreen() ? 'low' : 'upright'}`}</Text>
);

test('a keyboard that covers the page makes it no phone held sideways', async () => {
  renderInKit(<Layout />);
  await expect.element(page.getByText('640 points, upright')).toBeVisible();
  const height = vi.spyOn(VisualViewport.prototype, 'height', 'get').mockReturnValue(340);
  onTestFinished(() => height.mockRestore());
  visualViewport!.dispatchEvent(new Event('resize'));
  await expect.element(page.getByText('340 points, upright')).toBeVisible();
});
