import { afterEach, describe, expect, it } from 'vitest';
import { changeAndDraw } from '#/core/store/testing/changeAndDraw';
import { drawPage, redraw } from '#/platform/testing/drawPage';
import type { DeviceState } from '../messages/deviceState';
import {
  useAirPuvraGroupAirQualityAverage,
  useDeviceConnection,
  useDeviceConnectionStatus,
  useDeviceConnectionType,
  useGroupConnection,
} from './connectionReaders';
import { useConnectionStore } from './connectionStore';
import { useDeviceStateStore } from './deviceStateStore';

afterEach(() => {
  useConnectionStore.getState().setAllConnections({});
  useDeviceStateStore.getState().resetAllState();
});

// Before a device connects, it counts as "offline" and "local", and a group has no status.
it.each([
  ['status', { hook: () => useDeviceConnectionStatus('lamp'), before: 'offline', after: 'connected' }],
  ['connection type', { hook: () => useDeviceConnectionType('lamp'), before: 'local', after: 'cloud' }],
  [
    'group status',
    { hook: () => useGroupConnection(['lamp']).connectionStatus, before: undefined, after: 'connected' },
  ],
])('a lamp’s %s is only rendered again when the lamp connects', async (_, { hook, before, after }) => {
  const resultOfEachRender = renderWithHook(hook);

  await connectThroughCloud('vacuum');
  expect(resultOfEachRender).toEqual([before]);

  await connectThroughCloud('lamp');
  expect(resultOfEachRender).toEqual([before, after]);
});

// Some components only need to know how a device was connected when they opened. They call useDeviceConnection.
describe('a component that shows how its lamp was connected at first', () => {
  it('is not rendered again when the lamp connects', async () => {
    const resultOfEachRender = renderWithHook(() => useDeviceConnection('lamp'));

    await connectThroughCloud('lamp');

    const noConnection = { connectionStatus: undefined, connectionType: undefined, ipAddress: '' };
    expect(resultOfEachRender).toEqual([noConnection]);
  });

  it('shows the connection of a vacuum once its parent passes it the id of the vacuum', async () => {
    drawPage(<FirstStatus localDeviceId="lamp" />);
    await connectThroughCloud('vacuum');
    expect(document.body.textContent).toBe('unknown');

    redraw(<FirstStatus localDeviceId="vacuum" />);

    expect(document.body.textContent).toBe('connected');
  });
});

describe('the average air quality of a group', () => {
  const purifiers = ['kitchen-purifier', 'hall-purifier', 'silent-purifier'];
  const report = (localDeviceId: string, state: DeviceState) =>
    changeAndDraw(() => useDeviceStateStore.getState().updateDeviceState({ localDeviceId, state }));

  it('is 0 while no purifier has reported a value', () => {
    const resultOfEachRender = renderWithHook(() => useAirPuvraGroupAirQualityAverage(purifiers));

    expect(resultOfEachRender).toEqual([0]);
  });

  it('is rounded, and includes only the purifiers that have reported a value', async () => {
    const resultOfEachRender = renderWithHook(() => useAirPuvraGroupAirQualityAverage(purifiers));

    await report('kitchen-purifier', { aqi_num: 10 });
    await report('hall-purifier', { aqi_num: 11 });
    await report('silent-purifier', {});

    expect(resultOfEachRender.at(-1)).toBe(11); // instead of 10.5
  });
});

/** Connects a device, and waits until the page has rendered again. */
function connectThroughCloud(localDeviceId: string): Promise<void> {
  const connection = { localDeviceId, type: 'cloud', status: 'connected' } as const;
  return changeAndDraw(() => useConnectionStore.getState().setConnection(connection));
}

/** Shows how a device was connected at first. */
function FirstStatus({ localDeviceId }: { localDeviceId: string }) {
  return useDeviceConnection(localDeviceId).connectionStatus ?? 'unknown';
}

/** Renders a component that calls a hook. Returns a list of what the hook has returned in each render. */
function renderWithHook(callHook: () => unknown): unknown[] {
  const resultOfEachRender: unknown[] = [];
  drawPage(<Component onRender={() => resultOfEachRender.push(callHook())} />);
  return resultOfEachRender;
}

function Component({ onRender }: { onRender(): void }) {
  onRender();
  return null;
}
