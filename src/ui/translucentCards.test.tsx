import type { ReactNode } from 'react';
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

test('a card has only one translucent layer, because two would look darker', async () => {
  await renderInVanteri(<RowCard rows={[{ label: 'First row' }, { label: 'Text' }]} />);

  expect(listColorsBehindText()).toEqual([TRANSLUCENT]);
});

test('a toast is opaque', async () => {
  await renderInVanteri(<CustomToastInfo text1="Text" />);

  expect(listColorsBehindText()).toEqual([OPAQUE]);
});

test('a sheet is opaque', async () => {
  await renderInVanteri(
    <BottomSheet isVisible onClose={() => {}} label="Sheet">
      <Text>Text</Text>
    </BottomSheet>,
  );

  expect(listColorsBehindText()).toEqual([OPAQUE]);
});

const text = page.getByText('Text');

async function renderInVanteri(element: ReactNode) {
  renderInKit(element, ThemeVariants.VANTERI);
  await expect.element(text).toBeVisible();
}

/** Returns the colours of all layers behind the text, the closest one first. */
function listColorsBehindText(): string[] {
  const colors: string[] = [];
  for (let layer: Element | null = text.element(); layer; layer = layer.parentElement)
    colors.push(getComputedStyle(layer).backgroundColor);
  return colors.filter((color) => color !== 'rgba(0, 0, 0, 0)');
}
