import { View } from 'react-native';
import { describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';

// Text sizes are calculated from the screen's size when their module is loaded, so the size is set first.
await page.viewport(360, 640);
const { Header } = await import('./Header');
const { renderInKit } = await import('./kitPage/renderInKit');

describe('the weather next to a headline, on a small phone', () => {
  it('doesn’t make the header higher than those of the other tabs', async () => {
    renderInKit(
      <>
        <Header headline="Home" weatherInfo={{ symbolCode: 'rain', airTemperature: 3 }} />
        <Header headline="Schedules" />
      </>,
    );
    await expect.element(page.getByText('3°C')).toBeVisible();

    const heightOf = (headline: string) =>
      page.getByRole('heading', { name: headline }).element().parentElement!.offsetHeight;
    expect(heightOf('Home')).toBe(heightOf('Schedules'));
  });

  it('is visible next to narrow buttons', async () => {
    renderInKit(<HeaderWithButtons width={80} />);

    await expect.element(page.getByText('3°C')).toBeVisible();
  });

  it('gives way to wide buttons, so that the headline stays readable', async () => {
    renderInKit(<HeaderWithButtons width={160} />);

    await expect.element(page.getByText('3°C')).not.toBeInTheDocument();
    const USUAL_SIZE = '28px';
    await expect.element(page.getByRole('heading')).toHaveStyle({ fontSize: USUAL_SIZE });
  });
});

/** Has the German headline, which is longer than "Home". An empty view takes the place of the buttons. */
const HeaderWithButtons = ({ width }: { width: number }) => (
  <Header headline="Zuhause" weatherInfo={{ airTemperature: 3 }} rightElement={<View style={{ width }} />} />
);
