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
  });

  it('include no picture if the product is a virtual lamp', () => {
    expect(returnDevice('@pmr.lighting.rgb-cw-ww.virtual').uri).toBeUndefined();
  });

  it('come from the list of products in a downloaded configuration', () => {
    const names = { discoveryName: { de: '', en: '' }, deviceName: '', manufacturer: '', label: 'DRINU 2' };
    const drinu = { productId: '@tovra.drinu', ...names, uri: 'drinu_2' };
    dispatch(appActions.setConfig({ devicesMapping: [drinu] }));
    expect(returnDevice('@tovra.drinu')).toMatchObject({ label: 'DRINU 2', uri: 'drinu_2' });
  });

  it('are those of an unknown device if the downloaded list lacks the product', () => {
    dispatch(appActions.setConfig({ devicesMapping: [] }));
    expect(returnDevice('@tovra.drinu')).toMatchObject({ label: 'Default Device', uri: 'bulb_e27_color' });
  });

  it('are the built-in ones if the downloaded configuration has no such list', () => {
    dispatch(appActions.setConfig({ devicesMapping: undefined }));
    expect(returnDevice('@tovra.drinu')).toMatchObject({ label: 'DRINU', uri: 'drinu_detail' });
  });
});
