import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { createDeferred } from '#/core/testing/createDeferred';
import type { ScannedCode } from '#/platform/camera';
import { openFilterScan } from './testing/openFilterScan';

// The user scans the code on a new filter. The cloud first checks the filter, and then binds it to the purifier.

/** The filter's key follows the first "/c/". */
const filterCode = { type: 'qr', value: 'https://tovra.example/c/F10002-7K2M/c/other' };
const filterInfo = { modelNo: 'F10002' };

let app: ReturnType<typeof openFilterScan>;
beforeEach(() => {
  app = openFilterScan({ filterInfo });
});
afterEach(() => app.close());

it('a scanned filter is checked, bound to the purifier and stored', async () => {
  expect(await app.scan(filterCode)).toEqual({ isFound: true, filterInfo });

  expect(app.cloud.checkFilter.mock.calls).toEqual([['F10002-7K2M']]);
  expect(app.cloud.bindFilter.mock.calls).toEqual([['F10002-7K2M', 'purifier']]);
  expect(app.purifier()?.filterInfo).toEqual(filterInfo);
});

it('further codes are ignored until the first one has been checked and bound', async () => {
  const binding = createDeferred<typeof filterInfo>();
  app.cloud.bindFilter.mockReturnValueOnce(binding.promise);

  const firstScan = app.scan(filterCode);
  const scanDuringCheck = await app.scan(filterCode);
  await expect.poll(() => app.cloud.bindFilter.mock.calls).toHaveLength(1);
  const scanDuringBinding = await app.scan(filterCode);
  binding.resolve(filterInfo);

  expect(await firstScan).toEqual({ isFound: true, filterInfo });
  expect(scanDuringCheck).toBeUndefined();
  expect(scanDuringBinding).toBeUndefined();
  expect(app.cloud.checkFilter).toHaveBeenCalledOnce();
});

describe('no filter is found, and the next code can be scanned,', () => {
  async function expectNotFound(code: ScannedCode): Promise<void> {
    expect(await app.scan(code)).toEqual({ isFound: false });
    expect(app.purifier()).toBeDefined();
    expect(app.purifier()?.filterInfo).toBeUndefined();
    expect(await app.scan(filterCode)).toEqual({ isFound: true, filterInfo });
  }

  it('if the code is of another type', async () => {
    await expectNotFound({ ...filterCode, type: 'ean13' });
  });

  it('if the code is another maker’s', async () => {
    await expectNotFound({ type: 'qr', value: 'https://other.example/c/F10002' });
  });

  it('if the cloud doesn’t know the filter', async () => {
    app.cloud.checkFilter.mockResolvedValueOnce(undefined);
    await expectNotFound(filterCode);
  });

  it('if the cloud doesn’t bind the filter', async () => {
    app.cloud.bindFilter.mockResolvedValueOnce(undefined);
    await expectNotFound(filterCode);
  });
});

describe('the code can be scanned again if the cloud doesn’t respond', () => {
  it('when it should check the filter', async () => {
    app.cloud.checkFilter.mockRejectedValueOnce(new Error('no response'));
    expect(await app.scan(filterCode)).toBe('unreachable');
    expect(await app.scan(filterCode)).toEqual({ isFound: true, filterInfo });
  });

  it('when it should bind the filter', async () => {
    app.cloud.bindFilter.mockRejectedValueOnce(new Error('no response'));
    expect(await app.scan(filterCode)).toBe('unreachable');
    expect(await app.scan(filterCode)).toEqual({ isFound: true, filterInfo });
  });
});

describe('if the user removes the purifier', () => {
  it('while the filter is being checked, the filter isn’t bound', async () => {
    app.cloud.checkFilter.mockImplementationOnce(async () => {
      app.removePurifier();
      return { success: true };
    });

    expect(await app.scan(filterCode)).toBeUndefined();
    expect(app.cloud.bindFilter).not.toHaveBeenCalled();
  });

  it('while the filter is being bound, the purifier isn’t added again', async () => {
    app.cloud.bindFilter.mockImplementationOnce(async () => {
      app.removePurifier();
      return filterInfo;
    });

    expect(await app.scan(filterCode)).toBeUndefined();
    expect(app.purifier()).toBeUndefined();
  });
});
