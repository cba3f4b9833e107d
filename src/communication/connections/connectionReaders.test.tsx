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

// `drawReader` draws a component that calls the given hook for the device "lamp".

const connectThroughCloud = (localDeviceId: string, status: Connection['status'] = 'connected') =>
  changeAndDraw(() => useConnectionStore.getState().setConnection({ localDeviceId, type: 'cloud', status }));

describe('the connection status of a lamp', () => {
  it('is "offline" before the lamp has connected', () => {
    expect(drawReader(useDeviceConnectionStatus).latest()).toBe('offline');
  });

  it('changes when the lamp connects', async () => {
    const reader = drawReader(useDeviceConnectionStatus);
    await connectThroughCloud('lamp');

    expect(reader.latest()).toBe('connected');
  });
});

it('the type of a connection is "local" until the lamp connects through the cloud', async () => {
  const reader = drawReader(useDeviceConnectionType);
  expect(reader.latest()).toBe('local');

  await connectThroughCloud('lamp');
  expect(reader.latest()).toBe('cloud');
});

it('the status of a group changes when its only lamp connects', async () => {
  const reader = drawReader((id) => useGroupConnection([id]).connectionStatus);
  expect(reader.latest()).toBeUndefined(); // unlike a lamp, a group has no status yet

  await connectThroughCloud('lamp');
  expect(reader.latest()).toBe('connected');
});

it('a component that reads a lamp’s connection is not drawn again for other devices', async () => {
  const reader = drawReader((id) => ({
    connection: useDeviceConnection(id),
    status: useDeviceConnectionStatus(id),
    type: useDeviceConnectionType(id),
    group: useGroupConnection([id]),
  }));
  await connectThroughCloud('vacuum');

  expect(reader.values).toHaveLength(1); // from the first time that it was drawn
});

// `useDeviceConnection` reads the connection once per device. The hooks above follow later changes.
describe('the connection that a lamp had when a component was first drawn', () => {
  const noConnection = { connectionStatus: undefined, connectionType: undefined, ipAddress: '' };

  it('stays the same when the lamp connects', async () => {
    const reader = drawReader(useDeviceConnection);
    await connectThroughCloud('lamp');

    expect(reader.latest()).toEqual(noConnection);
  });

  it('is replaced by that of another device if the component gets another id', async () => {
    const reader = drawReader(useDeviceConnection);
    await connectThroughCloud('vacuum', 'connecting');
    reader.readAbout('vacuum'); // draws the same component with another id

    expect(reader.latest()).toMatchObject({ connectionStatus: 'connecting' });
  });
});

interface ReaderProps<T> {
  read(localDeviceId: string): T;
  localDeviceId: string;
  onRender(value: T): void;
}

function Reader<T>({ read, localDeviceId, onRender }: ReaderProps<T>) {
  onRender(read(localDeviceId));
  return null;
}

/** Draws a component that uses a hook to read something about the lamp. */
function drawReader<T>(read: ReaderProps<T>['read']) {
  const values: T[] = [];
  const readAbout = (id: string) => (
    <Reader read={read} localDeviceId={id} onRender={(value) => values.push(value)} />
  );
  drawPage(readAbout('lamp'));
  return {
    /** What the component has read, once per render. */
    values,
    latest: () => values.at(-1),
    readAbout: (localDeviceId: string) => redraw(readAbout(localDeviceId)),
  };
}
