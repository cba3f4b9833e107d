import { Provider } from 'react-redux';
import { drawPage } from '#/platform/testing/drawPage';
import { DeviceStateProvider } from '../DeviceStateProvider';
import type { TestControls } from './openTestControls';

interface DrawnHook<T> {
  /** What the hook returned last. */
  result: T;
  /** How often the component that calls the hook has rendered. */
  renders: number;
}

/** Calls a hook in a component on the page, and returns an object that each render updates. */
export function drawHook<T>({ store }: TestControls, useHook: () => T): DrawnHook<T> {
  const drawn = { renders: 0 } as DrawnHook<T>;
  drawPage(
    <Provider store={store}>
      <DeviceStateProvider>
        <Caller useHook={useHook} drawn={drawn} />
      </DeviceStateProvider>
    </Provider>,
  );
  return drawn;
}

function Caller({ useHook, drawn }: { useHook: () => unknown; drawn: DrawnHook<unknown> }) {
  drawn.result = useHook();
  drawn.renders++;
  return null;
}
