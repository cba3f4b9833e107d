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
  const CARD_COLOR = 'rgb(60, 62, 68)';
  const TRANSLUCENT_CARD_COLOR = 'rgba(60, 62, 68, 0.63)';

  it.each<[string, { element: ReactNode; layers: string[] }]>([
    [
      'a card has only one translucent layer, because two would look darker',
      {
        element: <RowCard rows={[{ label: 'About' }, { label: 'On top' }]} />,
        layers: [TRANSLUCENT_CARD_COLOR],
      },
    ],
    [
      'a toast is opaque, because it covers other content',
      { element: <CustomToastInfo text1="On top" />, layers: [CARD_COLOR] },
    ],
    [
      'a sheet is opaque, because it covers other content',
      {
        element: (
          <BottomSheet isVisible onClose={() => {}} label="Time">
            <Text>On top</Text>
          </BottomSheet>
        ),
        layers: [CARD_COLOR],
      },
    ],
  ])('%s', async (_, { element, layers }) => {
    renderInKit(element, ThemeVariants.VANTERI);
    await expect.element(page.getByText('On top')).toBeVisible();

    expect(listBackgrounds(page.getByText('On top').element())).toEqual(layers);
  });
});

/** Returns the colours that are drawn behind an element, the closest one first. */
function listBackgrounds(element: Element): string[] {
  const colors: string[] = [];
  for (let layer: Element | null = element; layer; layer = layer.parentElement)
    colors.push(getComputedStyle(layer).backgroundColor);
  return colors.filter((color) => color !== 'rgba(0, 0, 0, 0)');
}
