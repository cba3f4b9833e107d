import { useLayoutEffect } from 'react';
import { Text } from 'react-native';
import { expect, test } from 'vitest';
import { drawPage } from '#/platform/testing/drawPage';
import { LazyScreenView } from './LazyScreenView';
import type { LazyScreen } from './lazyScreen';

const Garden = () => <Text>Roses</Text>;
const garden: LazyScreen = { load: async () => Garden };

/** As when the app fetches all screens ahead, and this one is opened meanwhile. */
function CodeComes() {
  useLayoutEffect(() => {
    garden.component = Garden;
  }, []);
  return null;
}

test('a screen whose code comes just after it was drawn does not stay empty', async () => {
  drawPage(
    <>
      <LazyScreenView screen={garden} />
      <CodeComes />
    </>,
  );
  await expect.poll(() => document.body.textContent).toBe('Roses');
});
