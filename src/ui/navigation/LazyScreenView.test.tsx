import { useLayoutEffect } from 'react';
import { Text } from 'react-native';
import { expect, test } from 'vitest';
import { drawPage } from '#/platform/testing/drawPage';
import { LazyScreenView } from './LazyScreenView';
import type { LazyScreen } from './lazyScreen';

// A screen is first rendered empty. After that, the app starts to wait for its code, which may have arrived in between.
test('a screen appears even if its code arrives just after the first render', async () => {
  const screen: LazyScreen = { component: undefined, load: async () => LoadedScreen };

  drawPage(
    <>
      <LazyScreenView screen={screen} />
      <FinishLoadingAfterFirstRender screen={screen} />
    </>,
  );

  await expect.poll(() => document.body.textContent).toBe('Loaded');
});

const LoadedScreen = () => <Text>Loaded</Text>;

function FinishLoadingAfterFirstRender({ screen }: { screen: LazyScreen }) {
  // React calls this before `LazyScreenView` starts to wait.
  useLayoutEffect(() => {
    screen.component = LoadedScreen;
  }, [screen]);
  return null;
}
