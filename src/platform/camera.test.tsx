import { beforeEach, expect, it, vi } from 'vitest';
import { Camera, type CameraProps } from './camera';
import { phoneEvents } from './phoneLink';
import { drawPage, redraw } from './testing/drawPage';

const phone = vi.hoisted(() => ({
  /** The code in front of the camera. */
  code: null as object | null,
  permission: 'granted',
}));
vi.mock('./phoneLink', async (original) => ({
  ...(await original<typeof import('./phoneLink')>()),
  async callPhone(name: string) {
    if (name === 'storageGet') return new TextEncoder().encode(phone.permission);
    const { code } = phone;
    phone.code = null;
    return code;
  },
}));

const qrCode = { value: 'https://tovra.example/c/F10002-7K2M', type: 'qr' };
const barcode = { ...qrCode, type: 'ean13' }; // with the same text
const onCodes = vi.fn();
const onError = vi.fn();

beforeEach(() => {
  vi.clearAllMocks();
  phone.code = null;
  phone.permission = 'granted';
  drawPage(null);
});

const drawCamera = (props: Partial<CameraProps> = {}) =>
  redraw(
    <div style={{ height: 300 }}>
      <Camera isActive onCodes={onCodes} onError={onError} {...props} />
    </div>,
  );

function showToCamera(code: object): void {
  phone.code = code;
  phoneEvents.codeShown.emit();
}

it('shows each code, and reports it once', async () => {
  drawCamera();

  showToCamera(qrCode);
  await expect.poll(() => document.querySelector('img')).not.toBeNull();
  await expect.poll(() => onCodes.mock.calls).toEqual([[[qrCode]]]);

  showToCamera(barcode);
  await expect.poll(() => onCodes.mock.calls).toEqual([[[qrCode]], [[barcode]]]);
  expect(onError).not.toHaveBeenCalled();
});

it('reads nothing until it is active', async () => {
  drawCamera({ isActive: false });
  showToCamera(qrCode);
  await new Promise((resolve) => setTimeout(resolve, 800));
  expect(onCodes).not.toHaveBeenCalled();

  drawCamera({ isActive: true });

  await expect.poll(() => onCodes.mock.calls).toEqual([[[qrCode]]]);
});

it('reads nothing without permission, and reports an error', async () => {
  phone.permission = 'denied';
  phone.code = qrCode;

  drawCamera();

  await expect.poll(() => onError.mock.calls.length).toBe(1);
  expect(onCodes).not.toHaveBeenCalled();
  expect(phone.code, 'the code has not been requested from the phone').toBe(qrCode);
});
