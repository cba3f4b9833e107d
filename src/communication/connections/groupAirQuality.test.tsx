/*
 * Draws a component that reads a group's average air quality, and changes the device states
 * beneath it. The component writes each result to a shared variable, which the tests read after a
 * change has been drawn.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { changeAndDraw } from '#/core/store/testing/changeAndDraw';
import { drawPage } from '#/platform/testing/drawPage';
import type { DeviceState } from '../messages/deviceState';
import { useAirPuvraGroupAirQualityAverage } from './connectionReaders';
import { useDeviceStateStore } from './deviceStateStore';

let average: number;

function AverageReader() {
  const purifiers = ['kitchen-purifier', 'hall-purifier', 'silent-purifier'];
  average = useAirPuvraGroupAirQualityAverage(purifiers);
  return null;
}

describe('the average air quality of a group', () => {
  const report = (localDeviceId: string, state: DeviceState) =>
    changeAndDraw(() => useDeviceStateStore.getState().updateDeviceState({ localDeviceId, state }));

  beforeEach(() => drawPage(<AverageReader />));
  // The store outlives a test, so the values reported in one would otherwise count in the next.
  afterEach(() => useDeviceStateStore.getState().resetAllState());

  it('is 0 while no purifier has reported a value', () => {
    expect(average).toBe(0);
  });

  it('is rounded, and includes only the purifiers that have reported a value', async () => {
    await report('kitchen-purifier', { aqi_num: 10 });
    await report('hall-purifier', { aqi_num: 11 });
    await report('silent-purifier', {});

    // The silent purifier is left out. If it counted as 0, the average would be 21 / 3 = 7.
    expect(average).toBe(11); // instead of 10.5
  });
});
