import { type ComponentType, type ReactNode, useEffect, useLayoutEffect, useReducer } from 'react';
import { flushSync } from 'react-dom';
import { Text } from 'react-native';
import { expect, test, vi } from 'vitest';
import { ModalRoute } from '#/core/navigation/routes';
import { drawPage } from '#/platform/testing/drawPage';
import { LazyScreenView } from './LazyScreenView';
import { type LazyScreen, readyScreen } from './lazyScreen';
import { screensOf } from './SlidingScreen';

// A screen is first rendered empty. After that, the app starts to wait for its code, which may have arrived in between.
test('a screen appears even if its code arrives just after the first render', async () => {
  const screen: LazyScreen = { component: undefined, load: async () => LoadedScreen };
  const finishLoading = () => {
    screen.component = LoadedScreen;
  };

  drawPage(
    <>
      <LazyScreenView screen={screen} />
      <RunAfterFirstRender run={finishLoading} />
    </>,
  );

  await expect.poll(() => document.body.textContent).toBe('Loaded');
});

// A new screen renders in the background, where each report from a device interrupts it. If that takes too long, the app
// renders the screen without interruptions.
test('frequent reports from a device don’t keep a new screen empty for seconds', async () => {
  const onReport = vi.fn();

  drawPage(
    <>
      <FrequentReports onReport={onReport} />
      {renderInBackground(SlowScreen)}
    </>,
  );
  await expect.poll(() => document.body.textContent, { interval: 10 }).toBe('Slow screen');

  // Without interruptions, the screen takes 120 ms. The test counts reports instead of seconds, because a busy computer
  // delays both the screen and the reports.
  const REPORTS_IN_TWO_SECONDS = 60; // there is a report every 30 ms, or a little later
  expect(onReport.mock.calls.length).toBeLessThan(REPORTS_IN_TWO_SECONDS);
});

const LoadedScreen = () => <Text>Loaded</Text>;

/** Runs a function after the first render, before `LazyScreenView` starts to wait for the code. */
function RunAfterFirstRender({ run }: { run(): void }) {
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
    <Text>Slow screen</Text>
  </>
);

function SlowPart() {
  const end = performance.now() + 2;
  while (performance.now() < end);
  return null;
}

/** Imitates a report of a device every 30 ms. Each report is rendered at once, before anything else. */
function FrequentReports({ onReport }: { onReport(): void }) {
  const [, addReport] = useReducer((reports: number) => reports + 1, 0);
  useEffect(() => {
    const timer = setInterval(() => {
      onReport();
      flushSync(addReport);
    }, 30);
    return () => clearInterval(timer);
  }, [onReport]);
  return null;
}

/** Only a screen that opens over another one renders in the background. */
function renderInBackground(screen: ComponentType) {
  const anyRoute = ModalRoute.ERROR;
  return screensOf(NavigationWithAnotherScreen, { [anyRoute]: readyScreen(screen) });
}

/** Imitates the navigation library, which gives each screen its own route and the list of open screens. */
const NavigationWithAnotherScreen = ({ children }: { children(props: object): ReactNode }) => {
  const openScreens = [{ key: 'another screen' }, { key: 'new screen' }];
  const navigation = { getState: () => ({ routes: openScreens }) };
  return children({ navigation, route: openScreens[1] });
};
