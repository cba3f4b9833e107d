import { expect, it, vi } from 'vitest';
import { appActions, appSlice } from '../appSlice';
import { createTestStore } from '../store/testing/createTestStore';
import { returnDevice } from './returnDevice';

vi.mock('#/platform/storage', () => ({ openStorage: () => ({}) }));

it("finds products in the configuration's list, or in the built-in one, and has a neutral entry for all others", () => {
  const store = createTestStore([appSlice]);
  const vacuum = returnDevice('@tovra.cleaning.zr2');
  expect(vacuum).toMatchObject({ deviceName: 'TR-ZR2', uri: 'zr2_detail' });
  expect(returnDevice('@pmr.lighting.rgb-cw-ww.virtual').uri).toBeUndefined();

  store.dispatch(appActions.setConfig({ devicesMapping: [{ ...vacuum, label: 'Puvra 2' }] }));
  expect(returnDevice('@tovra.cleaning.zr2').label).toBe('Puvra 2');
  expect(returnDevice('@tovra.drinu')).toMatchObject({ label: 'Default Device', uri: 'bulb_e27_color' });

  store.dispatch(appActions.setConfig({}));
  expect(returnDevice('@tovra.drinu').label).toBe('DRINU');
});
