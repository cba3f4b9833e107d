import { afterEach, describe, expect, it } from 'vitest';
import { changeAndDraw } from '#/core/store/testing/changeAndDraw';
import { drawPage, redraw } from '#/platform/testing/drawPage';
import {
  useDeviceConnection,
  useDeviceConnectionStatus,
  useDeviceConnectionType,
  useGroupConnection,
} from './connectionReaders';
import { useConnectionStore } from './connectionStore';

function Component({ onRender }: { onRender(): void }) {
  onRender();
  return null;
}

/** Renders a component that calls a hook. Returns the hook's results, one for each render. */
function renderHook<T>(callHook: () => T): T[] {
  const results: T[] = [];
  drawPage(<Component onRender={() => results.push(callHook())} />);
  return results;
}

/** Connects a device through the cloud, and waits until the page shows it. */
function connect(localDeviceId: string): Promise<void> {
  const connection = { localDeviceId, type: 'cloud', status: 'connected' } as const;
  return changeAndDraw(() => useConnectionStore.getState().setConnection(connection));
}

afterEach(() => useConnectionStore.getState().setAllConnections({}));

describe('when a lamp connects, a component is rendered again with', () => {
  it('the status from useDeviceConnectionStatus', async () => {
    const statuses = renderHook(() => useDeviceConnectionStatus('lamp'));
    await connect('lamp');

    expect(statuses).toEqual(['offline', 'connected']);
  });

  it('the type of connection from useDeviceConnectionType', async () => {
    const types = renderHook(() => useDeviceConnectionType('lamp'));
    await connect('lamp');

    expect(types).toEqual(['local', 'cloud']); // "local" is the default
  });

  it('the status of a group from useGroupConnection', async () => {
    const statuses = renderHook(() => useGroupConnection(['lamp']).connectionStatus);
    await connect('lamp');

    expect(statuses).toEqual([undefined, 'connected']); // a group has no default
  });
});

const Status = ({ id }: { id: string }) => useDeviceConnection(id).connectionStatus;

// Unlike the other hooks, this one doesn't follow changes, so that they don't render the component again.
describe('useDeviceConnection', () => {
  it('keeps the connection from the first render, even if the device connects later', async () => {
    const results = renderHook(() => useDeviceConnection('lamp'));
    await connect('lamp');

    expect(results).toEqual([{ connectionStatus: undefined, connectionType: undefined, ipAddress: '' }]);
  });

  it('reads the connection of another device when the component gets its id', async () => {
    drawPage(<Status id="lamp" />);
    await connect('vacuum');

    redraw(<Status id="vacuum" />);

    expect(document.body.textContent).toBe('connected');
  });
});

it.each([
  ['useDeviceConnection', () => useDeviceConnection('lamp')],
  ['useDeviceConnectionStatus', () => useDeviceConnectionStatus('lamp')],
  ['useDeviceConnectionType', () => useDeviceConnectionType('lamp')],
  ['useGroupConnection', () => useGroupConnection(['lamp'])],
])('%s does not render a lamp’s component again when a vacuum connects', async (_, callHook) => {
  const results = renderHook<unknown>(callHook);
  await connect('vacuum');

  expect(results).toHaveLength(1);
});
