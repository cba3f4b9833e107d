/*
 * Checks that `FilterCamera` tells a cloud that gives no answer from a cloud that doesn't know the
 * code. The camera and the API are replaced, so a click stands for a scan and the test decides
 * each answer.
 */
import { Text } from 'react-native';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import type { CloudApi } from '#/communication/cloud/api/createCloudApi';
import { openTestControls } from '#/control/testing/openTestControls';
import { ProductIds } from '#/core/productIds';
import type { ScannedCode } from '#/platform/camera';
import { TestScreens } from '#/ui/navigation/testing/TestScreens';
import { FilterCamera } from './FilterCamera';

/**
 * `vi.mock` is moved above the imports, so a mock that its factory uses must be created with
 * `vi.hoisted` to exist by then.
 */
const checkFilterCode = vi.hoisted(() => vi.fn<CloudApi['checkFilterCode']>());
vi.mock('#/communication/cloud/api/ApiProvider', () => ({ useApi: () => ({ checkFilterCode }) }));
/** A camera without a picture. A click on its text scans the code of a filter. */
vi.mock('#/platform/camera', () => ({
  // Permission is granted from the start, so the camera shows without a question.
  useCameraPermission: () => [true, () => {}],
  Camera: ({ onCodes }: { onCodes(codes: ScannedCode[]): void }) => (
    <Text onPress={() => onCodes([{ type: 'qr', value: 'https://tovra.example/c/F1' } as ScannedCode])}>
      scan the code
    </Text>
  ),
}));

test('a filter code that the cloud could not check can be scanned again', async () => {
  const onResult = vi.fn();
  const home = openTestControls();
  home.addDevice('purifier', {}, { productId: ProductIds.AIR_PUVRA });
  const camera = <FilterCamera localDeviceId="purifier" onResult={onResult} />;
  // `FilterCamera` calls `useIsFocused`, which needs a navigation screen around it.
  home.show(<TestScreens screens={{ Scan: camera }} />);

  checkFilterCode.mockRejectedValueOnce(new Error('no answer'));
  await page.getByText('scan the code').click();
  await expect.element(page.getByText(/services cannot be reached/)).toBeVisible();
  // A failed check must not be reported as a filter that wasn't found.
  expect(onResult).not.toHaveBeenCalled();

  const unknownCode = { success: false };
  checkFilterCode.mockResolvedValueOnce(unknownCode);
  await page.getByRole('button', { name: 'Try again' }).click();
  await page.getByText('scan the code').click();
  // The scan is asynchronous, hence the poll. The full list of calls also proves that only the
  // second scan was reported.
  await expect.poll(() => onResult.mock.calls).toEqual([[{ isFound: false }]]);
});
