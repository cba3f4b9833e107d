import { View } from 'react-native';
import { describe, expect, it, test } from 'vitest';
import { page } from 'vitest/browser';

// Text sizes are calculated from the screen's size when their module is loaded, so the size is set first. This is a small phone.
await page.viewport(360, 640);
const { Header } = await import('./Header');
const { renderInKit } = await import('./kitPage/renderInKit');

/** The size of a headline that has enough room on this phone, in pixels. */
const USUAL_SIZE = 28;

/** Has the German headline, which is longer than "Home". An empty view takes the place of the buttons. */
const HeaderWithButtons = ({ width }: { width: number }) => (
  <Header headline="Zuhause" weatherInfo={{ airTemperature: 3 }} rightElement={<View style={{ width }} />} />
);

describe('the weather next to a headline', () => {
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
    renderInKit(<HeaderWithButtons width={80} />); // leaves room for the headline and the weather

    await expect.element(page.getByText('3°C')).toBeVisible();
  });

  it('gives way to wide buttons, so that the headline stays readable', async () => {
    renderInKit(<HeaderWithButtons width={160} />); // leaves room only for the headline

    await expect.element(page.getByText('3°C')).not.toBeInTheDocument();
    await expect.element(page.getByRole('heading')).toHaveStyle({ fontSize: `${USUAL_SIZE}px` });
  });
});

test('a headline shrinks instead of breaking a word if there is little room next to wide buttons', async () => {
  renderInKit(<HeaderWithButtons width={270} />); // leaves less room than the headline needs
  const headline = page.getByRole('heading', { name: 'Zuhause' });
  await expect.element(headline).toBeVisible();

  await expect.poll(() => fontSizeOf(headline.element())).toBeLessThan(USUAL_SIZE);
  await expect.poll(() => countLines(headline.element())).toBe(1);
});

const fontSizeOf = (element: Element) => Number.parseFloat(getComputedStyle(element).fontSize);

function countLines(element: Element): number {
  const text = document.createRange();
  text.selectNodeContents(element);
  return text.getClientRects().length; // a rectangle for each line
}
