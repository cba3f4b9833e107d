import { beforeEach, describe, expect, it, vi } from 'vitest';
import { Camera, type CameraProps } from './camera';
import { phoneEvents } from './phoneLink';
import { drawPage, redraw } from './testing/drawPage';

/** The simulated phone. It stores whether the user has permitted the camera. A code that the camera has read is gone. */
const phone = vi.hoisted(() => ({
  codeInFrontOfCamera: null as object | null,
  storedCameraPermission: 'granted',
}));
vi.mock('./phoneLink', async (original) => ({
  ...(await original<typeof import('./phoneLink')>()),
  async callPhone(name: string) {
    if (name === 'storageGet') return new TextEncoder().encode(phone.storedCameraPermission);

    expect(name).toBe('cameraRead');
    const code = phone.codeInFrontOfCamera;
    phone.codeInFrontOfCamera = null;
    return code;
  },
}));

const qrCode = { value: 'https://tovra.example/c/F10002-7K2M', type: 'qr' };
const barcode = { ...qrCode, type: 'ean13' }; // with the same text
const onCodes = vi.fn();
const onError = vi.fn();
const reportedCodes = () => onCodes.mock.calls.flatMap(([codes]) => codes);

describe('the camera', () => {
  beforeEach(() => {
    vi.clearAllMocks();
    phone.codeInFrontOfCamera = null;
    phone.storedCameraPermission = 'granted';
    drawPage(null);
  });

  it('shows a picture of the code that it sees', async () => {
    drawCamera();

    holdInFrontOfCamera(qrCode);

    await expect.poll(() => document.querySelector('img')).not.toBeNull();
  });

  it('reports each code once', async () => {
    drawCamera();

    holdInFrontOfCamera(qrCode);
    await expect.poll(reportedCodes).toEqual([qrCode]);

    holdInFrontOfCamera(barcode);
    await expect.poll(reportedCodes).toEqual([qrCode, barcode]);
    expect(onError).not.toHaveBeenCalled();
  });

  it('reads nothing until it is active', async () => {
    drawCamera({ isActive: false });
    holdInFrontOfCamera(qrCode);
    await new Promise((resolve) => setTimeout(resolve, 800)); // codes are reported after 600 ms
    expect(onCodes).not.toHaveBeenCalled();

    drawCamera({ isActive: true });

    await expect.poll(reportedCodes).toEqual([qrCode]);
  });

  it('reports an error, and reads nothing, without permission', async () => {
    phone.storedCameraPermission = 'denied';
    phone.codeInFrontOfCamera = qrCode;

    drawCamera();

    await expect.poll(() => onError.mock.calls.length).toBe(1);
    expect(onCodes).not.toHaveBeenCalled();
    expect(phone.codeInFrontOfCamera, 'the code hasn’t been read').toBe(qrCode);
  });
});

const drawCamera = (props: Partial<CameraProps> = {}) =>
  redraw(
    <div style={{ height: 300 }}>
      <Camera isActive onCodes={onCodes} onError={onError} {...props} />
    </div>,
  );

function holdInFrontOfCamera(code: object): void {
  phone.codeInFrontOfCamera = code;
  phoneEvents.codeShown.emit();
}
