import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { changeAndDraw } from '#/core/store/testing/changeAndDraw';
import { drawPage, redraw } from '#/platform/testing/drawPage';
import type { DeviceState } from '../messages/deviceState';
import type { Connection } from './connection';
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

/** What the hooks returned at the latest render. */
let read: Record<'connection' | 'status' | 'type' | 'groupStatus', unknown>;
let renders = 0;

function ConnectionReader({ localDeviceId }: { localDeviceId: string }) {
  renders++;
  read = {
    connection: useDeviceConnection(localDeviceId),
    status: useDeviceConnectionStatus(localDeviceId),
    type: useDeviceConnectionType(localDeviceId),
    groupStatus: useGroupConnection([localDeviceId]).connectionStatus,
  };
  return null;
}

describe('a component that reads the connection of a lamp', () => {
  const connect = (localDeviceId: string, status: Connection['status']) =>
    changeAndDraw(() =>
      useConnectionStore.getState().setConnection({ localDeviceId, type: 'cloud', status }),
    );
  const noConnection = { connectionStatus: undefined, connectionType: undefined, ipAddress: '' };

  beforeEach(() => drawPage(<ConnectionReader localDeviceId="lamp" />));

  it('sees the lamp as offline at home before it has connected', () => {
    expect(read).toMatchObject({ connection: noConnection, status: 'offline', type: 'local' });
  });

  it('follows the status and the type, but keeps the whole connection as it was at the first render', async () => {
    await connect('lamp', 'connected');

    expect(read).toEqual({
      connection: noConnection,
      status: 'connected',
      type: 'cloud',
      groupStatus: 'connected',
    });
  });

  it('is not rendered again when another device connects', async () => {
    const rendersBefore = renders;
    await connect('vacuum', 'connecting');

    expect(renders).toBe(rendersBefore);
  });

  it('reads the connection of another device if it gets another id', async () => {
    await connect('vacuum', 'connecting');
    redraw(<ConnectionReader localDeviceId="vacuum" />);

    expect(read).toMatchObject({ connection: { connectionStatus: 'connecting' }, status: 'connecting' });
  });
});

let averageAirQuality: number;

function AverageReader() {
  const purifiers = ['kitchen-purifier', 'hall-purifier', 'silent-purifier'];
  averageAirQuality = useAirPuvraGroupAirQualityAverage(purifiers);
  return null;
}

describe('the average air quality of a group', () => {
  const report = (localDeviceId: string, state: DeviceState) =>
    changeAndDraw(() => useDeviceStateStore.getState().updateDeviceState({ localDeviceId, state }));

  it('is 0 while no purifier has reported a value', () => {
    drawPage(<AverageReader />);

    expect(averageAirQuality).toBe(0);
  });

  it('is rounded, and includes only the purifiers that have reported a value', async () => {
    drawPage(<AverageReader />);
    await report('kitchen-purifier', { aqi_num: 10 });
    await report('hall-purifier', { aqi_num: 11 });
    await report('silent-purifier', {});

    expect(averageAirQuality).toBe(11);
  });
});
