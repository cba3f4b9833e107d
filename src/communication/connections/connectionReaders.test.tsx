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

afterEach(() => useConnectionStore.getState().setAllConnections({}));

describe('a component is rendered again when its lamp connects, but not when a vacuum does', () => {
  it('if it shows the status of the connection', async () => {
    const component = renderWithHook(() => useDeviceConnectionStatus('lamp'));

    await connectThroughCloud('vacuum');
    expect(component.resultOfEachRender).toEqual(['offline']);

    await connectThroughCloud('lamp');
    expect(component.resultOfEachRender).toEqual(['offline', 'connected']);
  });

  it('if it shows the type of the connection', async () => {
    const component = renderWithHook(() => useDeviceConnectionType('lamp'));

    await connectThroughCloud('vacuum');
    expect(component.resultOfEachRender).toEqual(['local']); // the default, until the lamp is connected

    await connectThroughCloud('lamp');
    expect(component.resultOfEachRender).toEqual(['local', 'cloud']);
  });

  it('if it shows the status of a group with this lamp', async () => {
    const component = renderWithHook(() => useGroupConnection(['lamp']).connectionStatus);

    await connectThroughCloud('vacuum');
    expect(component.resultOfEachRender).toEqual([undefined]); // a group has no default

    await connectThroughCloud('lamp');
    expect(component.resultOfEachRender).toEqual([undefined, 'connected']);
  });
});

// Some components only need to know how a device was connected when they opened. They call useDeviceConnection.
describe('a component that shows how its lamp was connected at first', () => {
  it('is not rendered again when the lamp connects', async () => {
    const component = renderWithHook(() => useDeviceConnection('lamp'));

    await connectThroughCloud('lamp');

    const noConnection = { connectionStatus: undefined, connectionType: undefined, ipAddress: '' };
    expect(component.resultOfEachRender).toEqual([noConnection]);
  });

  it('shows the connection of a vacuum once its parent passes it the id of the vacuum', async () => {
    drawPage(<FirstConnectionStatus deviceId="lamp" />);
    await connectThroughCloud('vacuum');
    expect(document.body.textContent).toBe('');

    redraw(<FirstConnectionStatus deviceId="vacuum" />);

    expect(document.body.textContent).toBe('connected');
  });
});

function FirstConnectionStatus({ deviceId }: { deviceId: string }) {
  return useDeviceConnection(deviceId).connectionStatus;
}

/** Connects a device, and waits until the page has rendered again. */
function connectThroughCloud(localDeviceId: string): Promise<void> {
  const connection = { localDeviceId, type: 'cloud', status: 'connected' } as const;
  return changeAndDraw(() => useConnectionStore.getState().setConnection(connection));
}

/** Renders a component that calls a hook, and records what the hook returns in each render. */
function renderWithHook(callHook: () => unknown) {
  const resultOfEachRender: unknown[] = [];
  drawPage(<Component onRender={() => resultOfEachRender.push(callHook())} />);
  return { resultOfEachRender };
}

function Component({ onRender }: { onRender(): void }) {
  onRender();
  return null;
}
