import type { ReactNode } from 'react';
import { Text } from 'react-native';
import { describe, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { hexToRgb } from '#/core/colors/colorTexts';
import { themes } from '#/core/themes/themes';
import { ThemeVariants } from '#/core/themes/themeVariants';
import { CustomToastInfo } from './alerts/toastConfig';
import { BottomSheet } from './BottomSheet';
import { renderInKit } from './kitPage/renderInKit';
import { RowCard } from './RowCard';

describe('in the theme "Vanteri", which has translucent cards', () => {
  const { card } = themes.find(({ id }) => id === ThemeVariants.VANTERI)!.colors;
  const { red, green, blue } = hexToRgb(card)!;
  const cardColor = `${red}, ${green}, ${blue}`;

  it('a card has only one layer of colour, because two would look darker', async () => {
    renderInKit(<RowCard rows={[{ label: 'About' }, { label: 'Help' }]} />, ThemeVariants.VANTERI);
    await expect.element(page.getByText('Help')).toBeVisible();

    const layers = [...document.querySelectorAll('#root *')].filter((element) =>
      getComputedStyle(element).backgroundColor.startsWith(`rgba(${cardColor}, `),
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

    expect(backgroundOf(text.element())).toBe(`rgb(${cardColor})`);
  });
});

/** Returns the colour behind an element: its own, or that of the closest parent with a colour. */
function backgroundOf(element: Element): string {
  const { backgroundColor } = getComputedStyle(element);
  const hasNone = backgroundColor === 'rgba(0, 0, 0, 0)' && element.parentElement;
  return hasNone ? backgroundOf(element.parentElement!) : backgroundColor;
}
