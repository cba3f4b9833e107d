import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { Camera } from './camera';
import { callPhone, phoneEvents } from './phoneLink';
import { drawPage, redraw } from './testing/drawPage';

vi.mock('./phoneLink', { spy: true }); // lets the tests simulate a phone

const barcode = { value: '4006381333931', type: 'ean13' };
/** The code in front of the phone's camera, which can read it once. */
let shownCode: typeof barcode | null;
/** Whether the user has allowed the use of the camera. */
let permission: 'granted' | 'denied';

const onCodes = vi.fn();
const onError = vi.fn();

/** Draws the view of the camera, which looks for codes while it is active. */
const drawCamera = ({ isActive }: { isActive: boolean }) =>
  redraw(<Camera isActive={isActive} onCodes={onCodes} onError={onError} />);

beforeEach(() => {
  vi.useFakeTimers();
  vi.resetAllMocks();
  permission = 'granted';
  shownCode = null;
  vi.mocked(callPhone).mockImplementation((async (name, ...args) => {
    if (name === 'cameraRead') {
      const code = shownCode;
      shownCode = null;
      return code;
    }
    if (name === 'storageGet' && args.join() === 'permissions,camera')
      return new TextEncoder().encode(permission);
    throw new Error(`This phone can't answer ${name}(${args})`);
  }) as typeof callPhone);
  drawPage(null);
});
afterEach(() => {
  vi.useRealTimers();
});

it('the camera shows a code for 600 ms, then reports it', async () => {
  drawCamera({ isActive: true });
  expect(isCodeVisible()).toBe(false);

  showBarcode();

  await vi.advanceTimersByTimeAsync(599);
  expect(isCodeVisible()).toBe(true);
  expect(onCodes).not.toHaveBeenCalled();

  await vi.advanceTimersByTimeAsync(1);
  expect(isCodeVisible()).toBe(false);
  expect(onCodes).toHaveBeenCalledExactlyOnceWith([barcode]);
});

it('the camera reports a code again if it is shown again', async () => {
  drawCamera({ isActive: true });

  showBarcode();
  await vi.advanceTimersByTimeAsync(1000);
  showBarcode();
  await vi.advanceTimersByTimeAsync(1000);

  expect(onCodes.mock.calls).toEqual([[[barcode]], [[barcode]]]);
  expect(onError).not.toHaveBeenCalled();
});

it('an inactive camera reports no code until it becomes active', async () => {
  drawCamera({ isActive: false });
  showBarcode();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(onCodes).not.toHaveBeenCalled();

  drawCamera({ isActive: true });
  await vi.advanceTimersByTimeAsync(1000);

  expect(onCodes).toHaveBeenCalledExactlyOnceWith([barcode]);
});

it('the camera reports an error instead of a code if the user has refused its use', async () => {
  permission = 'denied';
  showBarcode();

  drawCamera({ isActive: true });
  await vi.advanceTimersByTimeAsync(1000);

  expect(onError).toHaveBeenCalledOnce();
  expect(shownCode).toBe(barcode); // the camera hasn't read it
  expect(onCodes).not.toHaveBeenCalled();
});

function showBarcode(): void {
  shownCode = barcode;
  phoneEvents.codeShown.emit();
}

function isCodeVisible(): boolean {
  redraw(); // without this, the page may be a moment behind
  return document.querySelector('img') !== null; // the camera's view has no other pictures
}
