import { afterEach, describe, expect, it } from 'vitest';
import { changeAndDraw } from '#/core/store/testing/changeAndDraw';
import { drawPage, redraw } from '#/platform/testing/drawPage';
import type { Connection } from './connection';
import {
  useDeviceConnection,
  useDeviceConnectionStatus,
  useDeviceConnectionType,
  useGroupConnection,
} from './connectionReaders';
import { useConnectionStore } from './connectionStore';

afterEach(() => useConnectionStore.getState().setAllConnections({}));

/** Changes the connection of a device, and waits until the page shows it. */
const connectThroughCloud = (localDeviceId: string, status: Connection['status'] = 'connected') =>
  changeAndDraw(() => useConnectionStore.getState().setConnection({ localDeviceId, type: 'cloud', status }));

/** Returns the status of a group that consists of one device. */
const useStatusOfGroupWith = (id: string) => useGroupConnection([id]).connectionStatus;

it.each([
  ['status', { hook: useDeviceConnectionStatus, before: 'offline', after: 'connected' }],
  ['type of connection', { hook: useDeviceConnectionType, before: 'local', after: 'cloud' }],
  ['group’s status', { hook: useStatusOfGroupWith, before: undefined, after: 'connected' }],
])('a component shows a lamp’s new %s when the lamp connects', async (_, { hook, before, after }) => {
  const component = drawForLamp<unknown>(hook);
  expect(component.latest()).toBe(before); // the default for a lamp without a connection

  await connectThroughCloud('lamp');
  expect(component.latest()).toBe(after);
});

// `useDeviceConnection` returns the connection at the first render. `useDeviceConnectionStatus` follows changes.
describe('a component that reads the connection only when it is first drawn', () => {
  const noConnection = { connectionStatus: undefined, connectionType: undefined, ipAddress: '' };

  it('is not drawn again when the lamp connects', async () => {
    const component = drawForLamp(useDeviceConnection);
    await connectThroughCloud('lamp');

    expect(component.valuePerRender).toEqual([noConnection]); // drawn only once
  });

  it('reads the connection again if it gets the id of another device', async () => {
    const component = drawForLamp(useDeviceConnection);
    await connectThroughCloud('vacuum', 'connecting');
    component.changeId('vacuum'); // draws the same component again

    expect(component.latest()).toMatchObject({ connectionStatus: 'connecting' });
  });
});

it.each([
  ['connection', (id: string) => useDeviceConnection(id)],
  ['status', (id: string) => useDeviceConnectionStatus(id)],
  ['type of connection', (id: string) => useDeviceConnectionType(id)],
  ['group’s connection', (id: string) => useGroupConnection([id])],
])('a component that reads a lamp’s %s is not drawn again when another device connects', async (_, hook) => {
  const component = drawForLamp<unknown>(hook);
  await connectThroughCloud('vacuum');

  expect(component.valuePerRender).toHaveLength(1); // from the first time that it was drawn
});

interface HookCallerProps<T> {
  hook(localDeviceId: string): T;
  localDeviceId: string;
  onRender(value: T): void;
}

function HookCaller<T>({ hook, localDeviceId, onRender }: HookCallerProps<T>) {
  onRender(hook(localDeviceId));
  return null;
}

/** Draws a component that calls the hook with the id "lamp", and records what the hook returns. */
function drawForLamp<T>(hook: HookCallerProps<T>['hook']) {
  const valuePerRender: T[] = [];
  const callerFor = (id: string) => (
    <HookCaller hook={hook} localDeviceId={id} onRender={(value) => valuePerRender.push(value)} />
  );
  drawPage(callerFor('lamp'));
  return {
    /** What the hook has returned, once per render. */
    valuePerRender,
    latest: () => valuePerRender.at(-1),
    /** Draws the same component with another id. */
    changeId: (localDeviceId: string) => redraw(callerFor(localDeviceId)),
  };
}
