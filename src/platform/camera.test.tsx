import { beforeEach, expect, it, vi } from 'vitest';
import { Camera } from './camera';
import { phoneEvents } from './phoneLink';
import { drawPage, redraw } from './testing/drawPage';

/** Stands for the phone, on which the app stores whether it may use the camera. */
const phone = vi.hoisted(() => ({ storedPermission: 'granted', readCode: vi.fn() }));
vi.mock('./phoneLink', async (original) => ({
  ...(await original<typeof import('./phoneLink')>()),
  async callPhone(name: string) {
    if (name === 'cameraRead') return phone.readCode();

    expect(name).toBe('storageGet');
    return new TextEncoder().encode(phone.storedPermission); // storage contains bytes
  },
}));

const barcode = { value: '4006381333931', type: 'ean13' };
const reportedCodes: object[] = [];
const onError = vi.fn();

function drawCamera({ isActive = true } = {}) {
  redraw(
    <div style={{ height: 300 }}>
      <Camera isActive={isActive} onCodes={(codes) => reportedCodes.push(...codes)} onError={onError} />
    </div>,
  );
}

function showBarcodeToCamera() {
  phone.readCode.mockReturnValueOnce(barcode);
  phoneEvents.codeShown.emit();
}

beforeEach(() => {
  vi.resetAllMocks();
  reportedCodes.length = 0;
  phone.storedPermission = 'granted';
  drawPage(null);
});

it('the camera shows a picture of a code', async () => {
  drawCamera();

  showBarcodeToCamera();

  await expect.poll(() => document.querySelector('img')).not.toBeNull();
});

it('the camera reports a code once each time it is shown', async () => {
  drawCamera();

  showBarcodeToCamera();
  await expect.poll(() => reportedCodes).toEqual([barcode]);

  showBarcodeToCamera();
  await expect.poll(() => reportedCodes).toEqual([barcode, barcode]);
  expect(onError).not.toHaveBeenCalled();
});

it('a code that an inactive camera is shown is only reported when the camera becomes active', async () => {
  drawCamera({ isActive: false });
  showBarcodeToCamera();
  await new Promise((resolve) => setTimeout(resolve, 800)); // codes are reported after 600 ms
  expect(reportedCodes).toEqual([]);

  drawCamera({ isActive: true });

  await expect.poll(() => reportedCodes).toEqual([barcode]);
});

it('the camera reports an error, and reads nothing, without permission', async () => {
  phone.storedPermission = 'denied';
  showBarcodeToCamera();

  drawCamera();

  await expect.poll(() => onError.mock.calls.length).toBe(1);
  expect(phone.readCode).not.toHaveBeenCalled();
  expect(reportedCodes).toEqual([]);
});
