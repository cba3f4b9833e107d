import { afterEach, expect, it } from 'vitest';
import { changeAndDraw } from '#/core/store/testing/changeAndDraw';
import { drawPage, redraw } from '#/platform/testing/drawPage';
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

let read: Record<string, unknown>;
let draws = 0;
function Reader({ id }: { id: string }) {
  draws++;
  const { connectionStatus, ipAddress } = useDeviceConnection(id);
  read = {
    first: connectionStatus,
    ipAddress,
    status: useDeviceConnectionStatus(id),
    type: useDeviceConnectionType(id),
    group: useGroupConnection([id]).connectionStatus,
    air: useAirPuvraGroupAirQualityAverage([id, 'b', 'c']),
  };
  return null;
}
const connect = (localDeviceId: string, status: Connection['status']) =>
  changeAndDraw(() => useConnectionStore.getState().setConnection({ localDeviceId, type: 'cloud', status }));

it('follows the status and the type of a connection, and keeps the rest as first rendered', async () => {
  drawPage(<Reader id="a" />);
  expect(read).toMatchObject({ first: undefined, ipAddress: '', status: 'offline', type: 'local' });
  await connect('a', 'connected');
  expect(read).toMatchObject({ first: undefined, status: 'connected', type: 'cloud', group: 'connected' });
  const before = draws;
  await connect('b', 'connecting');
  expect(draws).toBe(before);
  redraw(<Reader id="b" />);
  expect(read).toMatchObject({ first: 'connecting', status: 'connecting' });
});

it('averages the air quality of the purifiers that report it', async () => {
  drawPage(<Reader id="a" />);
  expect(read.air).toBe(0);
  const measure = (localDeviceId: string, state: object) =>
    changeAndDraw(() =>
      useDeviceStateStore.getState().updateDeviceState({ localDeviceId, state: { ...state } }),
    );
  await measure('a', { aqi_num: 10 });
  await measure('b', { aqi_num: 11 });
  await measure('c', {});
  expect(read.air).toBe(11);
});
