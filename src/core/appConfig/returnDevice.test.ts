import { beforeEach, describe, expect, it, vi } from 'vitest';
import { appActions, appSlice } from '../appSlice';
import { ProductIds } from '../productIds';
import { dispatch } from '../store/storeAccess';
import { createTestStore } from '../store/testing/createTestStore';
import { returnDevice } from './returnDevice';

vi.mock('#/platform/storage', () => ({ openStorage: () => ({}) }));

beforeEach(() => void createTestStore([appSlice]));

describe('the name and picture of a product', () => {
  it('are built in', () => {
    expect(returnDevice(ProductIds.ZR2)).toMatchObject({ deviceName: 'TR-ZR2', uri: 'zr2_detail' });
  });

  it('can be replaced by the app’s configuration', () => {
    const vacuum = returnDevice(ProductIds.ZR2);
    dispatch(appActions.setConfig({ devicesMapping: [{ ...vacuum, label: 'Puvra 2' }] }));
    expect(returnDevice(ProductIds.ZR2).label).toBe('Puvra 2');
  });

  it('are neutral if the configuration has a list without the product', () => {
    dispatch(appActions.setConfig({ devicesMapping: [] }));
    expect(returnDevice('@tovra.drinu')).toMatchObject({ label: 'Default Device', uri: 'bulb_e27_color' });
  });

  it('are built in if the configuration has no list', () => {
    dispatch(appActions.setConfig({}));
    expect(returnDevice('@tovra.drinu').label).toBe('DRINU');
  });

  it('have no picture for virtual lamps', () => {
    expect(returnDevice('@pmr.lighting.rgb-cw-ww.virtual').uri).toBeUndefined();
  });
});
