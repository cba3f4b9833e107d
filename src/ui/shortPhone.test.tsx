import { View } from 'react-native';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';

// Text sizes follow the screen on which the app starts, so its code comes after the phone.
await page.viewport(360, 640);
const { Header } = await import('./Header');
const { renderInKit } = await import('./kitPage/renderInKit');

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
