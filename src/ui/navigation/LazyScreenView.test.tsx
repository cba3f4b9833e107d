import { type ComponentType, type ReactNode, useEffect, useLayoutEffect, useReducer } from 'react';
import { flushSync } from 'react-dom';
import { Text } from 'react-native';
import { expect, test, vi } from 'vitest';
import { ModalRoute } from '#/core/navigation/routes';
import { drawPage } from '#/platform/testing/drawPage';
import { LazyScreenView } from './LazyScreenView';
import { type LazyScreen, readyScreen } from './lazyScreen';
import { screensOf } from './SlidingScreen';

// A screen whose code is missing renders nothing, and then waits for the code. If the code arrives between these two
// steps, there is nothing left to wait for, and the screen could stay empty.
test('a screen appears even if its code arrives just after the first render', async () => {
  const screen: LazyScreen = { load: async () => Garden };
  const receiveCode = () => {
    screen.component = Garden;
  };

  drawPage(
    <>
      <LazyScreenView screen={screen} />
      <BetweenRenderAndWait run={receiveCode} />
    </>,
  );

  await expect.poll(() => document.body.textContent).toBe('Roses');
});

const REPORT_INTERVAL = 30; // milliseconds

// A screen that opens over another one slides in first, and renders its content in the background. Each report of a device
// interrupts that, so it could take seconds.
test('a new screen appears soon, even if devices report all the time', async () => {
  const countReport = vi.fn();
  const newScreen = openOverAnotherScreen(SlowScreen);

  drawPage([<FrequentReports key="reports" onReport={countReport} />, newScreen]);
  await expect.poll(() => document.body.textContent, { interval: 10 }).toBe('Cherries');

  // The screen needs 120 ms without reports, so 1.8 seconds are much too long. They are counted in reports instead of
  // measured, because a busy computer delays the reports as well.
  const tooManyReports = 1800 / REPORT_INTERVAL;
  expect(countReport.mock.calls.length).toBeLessThan(tooManyReports);
});

const Garden = () => <Text>Roses</Text>;

/** Runs a function after the first render, before `LazyScreenView` begins to wait for the code. */
function BetweenRenderAndWait({ run }: { run(): void }) {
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

/** Renders again with each report of a device, before anything else is rendered. */
function FrequentReports({ onReport }: { onReport(): void }) {
  const [, addReport] = useReducer((reports: number) => reports + 1, 0);
  useEffect(() => {
    const timer = setInterval(() => {
      onReport();
      flushSync(addReport);
    }, REPORT_INTERVAL);
    return () => clearInterval(timer);
  }, [onReport]);
  return null;
}

/** Creates a screen as the app does when the screen opens over another one. */
function openOverAnotherScreen(screen: ComponentType) {
  const anyRoute = ModalRoute.ERROR;
  return screensOf(OpenedScreen, { [anyRoute]: readyScreen(screen) });
}

/** Tells its content that it isn't the first screen of the app, so it was opened over another one. */
const OpenedScreen = ({ children }: { children(props: object): ReactNode }) => {
  const firstScreen = { key: 'first' };
  const openedScreen = { key: 'opened' };
  const navigation = { getState: () => ({ routes: [firstScreen] }) };
  return children({ navigation, route: openedScreen });
};
