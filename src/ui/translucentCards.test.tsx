import { Text } from 'react-native';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { ThemeVariants } from '#/core/themes/themeVariants';
import { CustomToastInfo } from './alerts/toastConfig';
import { BottomSheet } from './BottomSheet';
import { renderInKit } from './kitPage/renderInKit';
import { RowCard } from './RowCard';

// The theme "Vanteri" has translucent cards. What covers other content has the same colour, but is opaque.
const TRANSLUCENT = 'rgba(60, 62, 68, 0.63)';
const OPAQUE = 'rgb(60, 62, 68)';

const text = page.getByText('Text');
const sheet = (
  <BottomSheet isVisible onClose={() => {}} label="Sheet">
    <Text>Text</Text>
  </BottomSheet>
);

test.each([
  [
    'a card has only one translucent layer, because two would look darker',
    { element: <RowCard rows={[{ label: 'First row' }, { label: 'Text' }]} />, colors: [TRANSLUCENT] },
  ],
  ['a toast is opaque', { element: <CustomToastInfo text1="Text" />, colors: [OPAQUE] }],
  ['a sheet is opaque', { element: sheet, colors: [OPAQUE] }],
])('%s', async (_, { element, colors }) => {
  renderInKit(element, ThemeVariants.VANTERI);
  await expect.element(text).toBeVisible();

  expect(listColorsBehindText()).toEqual(colors);
});

/** Returns the colours of all layers behind the text, the closest one first. */
function listColorsBehindText(): string[] {
  const colors: string[] = [];
  for (let layer: Element | null = text.element(); layer; layer = layer.parentElement)
    colors.push(getComputedStyle(layer).backgroundColor);
  return colors.filter((color) => color !== 'rgba(0, 0, 0, 0)');
}
