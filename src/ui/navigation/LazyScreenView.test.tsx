import { type ReactNode, useEffect, useLayoutEffect, useState } from 'react';
import { flushSync } from 'react-dom';
import { Text } from 'react-native';
import { expect, test } from 'vitest';
import { ModalRoute } from '#/core/navigation/routes';
import { drawPage } from '#/platform/testing/drawPage';
import { LazyScreenView } from './LazyScreenView';
import { type LazyScreen, readyScreen } from './lazyScreen';
import { screensOf } from './SlidingScreen';

test('a screen appears even if its code arrives right after the first render', async () => {
  const screen: LazyScreen = { load: async () => Garden };
  drawPage(
    <>
      <LazyScreenView screen={screen} />
      <AfterFirstRender run={() => (screen.component = Garden)} />
    </>,
  );

  await expect.poll(() => document.body.textContent).toBe('Roses');
});

test('a new screen isn’t delayed by devices that report all the time', async () => {
  const [newScreen] = screensOf(OpenedScreen, { [ModalRoute.ERROR]: readyScreen(SlowScreen) });
  drawPage([<DeviceReports key="reports" />, newScreen]);

  await expect.poll(() => document.body.textContent, { interval: 10 }).toBe('Cherries');
  expect(reports).toBeLessThan(60);
});

const Garden = () => <Text>Roses</Text>;

/** Runs a function before the effects of the first render, like the code that preloads all screens. */
function AfterFirstRender({ run }: { run(): void }) {
  useLayoutEffect(() => {
    run();
  }, []);
  return null;
}

/** Takes 120 ms to render, as on a slow phone. */
const SlowScreen = () => (
  <>
    {Array.from({ length: 60 }, (_, index) => (
      <SlowPart key={index} />
    ))}
    <Text>Cherries</Text>
  </>
);

function SlowPart() {
  const end = performance.now() + 2;
  while (performance.now() < end);
  return null;
}

/** Renders again every 30 ms, before anything else. */
let reports = 0;
function DeviceReports() {
  const [, setReport] = useState(0);
  useEffect(() => {
    const timer = setInterval(() => flushSync(() => setReport(++reports)), 30);
    return () => clearInterval(timer);
  }, []);
  return null;
}

/** Passes the props that a stack gives to a screen that has opened over another one. */
const OpenedScreen = ({ children }: { children(props: object): ReactNode }) =>
  children({ navigation: { getState: () => ({ routes: [{ key: 'below' }] }) }, route: { key: 'opened' } });
