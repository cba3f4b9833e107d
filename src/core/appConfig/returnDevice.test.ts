import { beforeEach, describe, expect, it, vi } from 'vitest';
import { appActions, appSlice } from '../appSlice';
import { ProductIds } from '../productIds';
import { dispatch } from '../store/storeAccess';
import { createTestStore } from '../store/testing/createTestStore';
import { returnDevice } from './returnDevice';

vi.mock('#/platform/storage', () => import('../testing/fakeStorage'));

beforeEach(() => void createTestStore([appSlice]));

describe('the name and picture of a product', () => {
  it('are built into the app', () => {
    expect(returnDevice(ProductIds.ZR2)).toMatchObject({ deviceName: 'TR-ZR2', uri: 'zr2_detail' });
    expect(returnDevice('@tovra.drinu').label).toBe('DRINU');
  });

  it('can be replaced by a list in the app’s configuration', () => {
    const vacuum = { ...returnDevice(ProductIds.ZR2), label: 'Puvra 2', uri: 'puvra_2' };
    dispatch(appActions.setConfig({ devicesMapping: [vacuum] }));
    expect(returnDevice(ProductIds.ZR2)).toMatchObject({ label: 'Puvra 2', uri: 'puvra_2' });
  });

  it('are those of an unknown device if the configuration’s list lacks the product', () => {
    dispatch(appActions.setConfig({ devicesMapping: [] }));
    expect(returnDevice('@tovra.drinu')).toMatchObject({ label: 'Default Device', uri: 'bulb_e27_color' });
  });

  it('stay those of the app if the configuration has no such list', () => {
    dispatch(appActions.setConfig({ devicesMapping: undefined }));
    expect(returnDevice('@tovra.drinu').label).toBe('DRINU');
  });

  it('lack the picture for virtual lamps', () => {
    expect(returnDevice('@pmr.lighting.rgb-cw-ww.virtual').uri).toBeUndefined();
  });
});
