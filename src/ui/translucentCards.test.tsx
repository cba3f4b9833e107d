import type { ReactNode } from 'react';
import { Text } from 'react-native';
import { describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { ThemeVariants } from '#/core/themes/themeVariants';
import { CustomToastInfo } from './alerts/toastConfig';
import { BottomSheet } from './BottomSheet';
import { renderInKit } from './kitPage/renderInKit';
import { RowCard } from './RowCard';

describe('in the theme "Vanteri", which has translucent cards', () => {
  const CARD_COLOR = '60, 62, 68';

  it('a card has only one layer of colour, because two would look darker', async () => {
    renderInKit(<RowCard rows={[{ label: 'About' }, { label: 'Help' }]} />, ThemeVariants.VANTERI);
    await expect.element(page.getByText('Help')).toBeVisible();

    const layers = [...document.querySelectorAll('#root *')].filter((element) =>
      getComputedStyle(element).backgroundColor.startsWith(`rgba(${CARD_COLOR}, `),
    );
    expect(layers).toHaveLength(1);
  });

  it.each<[string, ReactNode]>([
    ['toast', <CustomToastInfo key="toast" text1="On top" />],
    [
      'sheet',
      <BottomSheet key="sheet" isVisible onClose={() => {}} label="Time">
        <Text>On top</Text>
      </BottomSheet>,
    ],
  ])('a %s is opaque, because it covers other content', async (_, cover) => {
    renderInKit(cover, ThemeVariants.VANTERI);
    const text = page.getByText('On top');
    await expect.element(text).toBeVisible();

    expect(backgroundOf(text.element())).toBe(`rgb(${CARD_COLOR})`);
  });
});

/** Returns the colour behind an element: its own, or that of the closest parent with a colour. */
function backgroundOf(element: Element): string {
  const { backgroundColor } = getComputedStyle(element);
  const hasNone = backgroundColor === 'rgba(0, 0, 0, 0)' && element.parentElement;
  return hasNone ? backgroundOf(element.parentElement!) : backgroundColor;
}
