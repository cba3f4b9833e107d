import { type ReactNode, useEffect, useLayoutEffect, useState } from 'react';
import { flushSync } from 'react-dom';
import { Text } from 'react-native';
import { expect, test } from 'vitest';
import { ModalRoute } from '#/core/navigation/routes';
import { drawPage } from '#/platform/testing/drawPage';
import { LazyScreenView } from './LazyScreenView';
import { type LazyScreen, readyScreen } from './lazyScreen';
import { screensOf } from './SlidingScreen';

const Garden = () => <Text>Roses</Text>;
const garden: LazyScreen = { load: async () => Garden };

/** Simulates code that arrives right after the first render, because the app is already preloading all screens. */
function CodeArrives() {
  useLayoutEffect(() => {
    garden.component = Garden;
  }, []);
  return null;
}

test('a screen appears even if its code arrives right after the first render', async () => {
  drawPage(
    <>
      <LazyScreenView screen={garden} />
      <CodeArrives />
    </>,
  );
  await expect.poll(() => document.body.textContent).toBe('Roses');
});

/** Takes 2 ms to render, as on a slow phone. */
function Leaf() {
  for (const end = performance.now() + 2; performance.now() < end; );
  return null;
}
const leaves = Array.from({ length: 60 }, (_, place) => <Leaf key={place} />);
const Tree = () => (
  <>
    {leaves}
    <Text>Cherries</Text>
  </>
);

let reports = 0;
function Reports() {
  const [, setReport] = useState(0);
  useEffect(() => {
    const timer = setInterval(() => flushSync(() => setReport(++reports)), 30);
    return () => clearInterval(timer);
  }, []);
  return null;
}

/** Passes the props that a stack gives to a screen that has opened over another one. */
const Opened = ({ children }: { children(props: object): ReactNode }) =>
  children({ navigation: { getState: () => ({ routes: [{ key: 'below' }] }) }, route: { key: 'opened' } });

test('devices that report all the time don’t delay a new screen', async () => {
  drawPage([<Reports key="reports" />, ...screensOf(Opened, { [ModalRoute.ERROR]: readyScreen(Tree) })]);
  await expect.poll(() => document.body.textContent, { interval: 10 }).toBe('Cherries');
  expect(reports).toBeLessThan(60);
});
