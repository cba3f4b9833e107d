import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { Camera } from './camera';
import { drawPage, redraw } from './testing/drawPage';
import { startPhoneWithCamera } from './testing/startPhoneWithCamera';

vi.mock('./phoneLink', { spy: true }); // lets the tests simulate a phone

const barcode = { value: '4006381333931', type: 'ean13' };
const onCodes = vi.fn();
const onError = vi.fn();

/** Draws the view of the camera, which looks for codes while it is active. */
const drawCamera = ({ isActive }: { isActive: boolean }) =>
  redraw(<Camera isActive={isActive} onCodes={onCodes} onError={onError} />);

beforeEach(() => {
  vi.useFakeTimers();
  vi.resetAllMocks();
  drawPage(null);
});
afterEach(() => {
  vi.useRealTimers();
});

it('the camera shows a code for 600 ms, then reports it', async () => {
  const phone = startPhoneWithCamera({ permission: 'granted' });
  drawCamera({ isActive: true });
  expect(isCodeVisible()).toBe(false);

  phone.showCode(barcode);

  await vi.advanceTimersByTimeAsync(599);
  expect(isCodeVisible()).toBe(true);
  expect(onCodes).not.toHaveBeenCalled();

  await vi.advanceTimersByTimeAsync(1);
  expect(isCodeVisible()).toBe(false);
  expect(onCodes).toHaveBeenCalledExactlyOnceWith([barcode]);
});

it('the camera reports a code again if it is shown again', async () => {
  const phone = startPhoneWithCamera({ permission: 'granted' });
  drawCamera({ isActive: true });

  phone.showCode(barcode);
  await vi.advanceTimersByTimeAsync(1000);
  phone.showCode(barcode);
  await vi.advanceTimersByTimeAsync(1000);

  expect(onCodes.mock.calls).toEqual([[[barcode]], [[barcode]]]);
  expect(onError).not.toHaveBeenCalled();
});

it('an inactive camera reports no code until it becomes active', async () => {
  const phone = startPhoneWithCamera({ permission: 'granted' });
  drawCamera({ isActive: false });
  phone.showCode(barcode);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(onCodes).not.toHaveBeenCalled();

  drawCamera({ isActive: true });
  await vi.advanceTimersByTimeAsync(1000);

  expect(onCodes).toHaveBeenCalledExactlyOnceWith([barcode]);
});

it('the camera reports an error instead of a code if the user has refused its use', async () => {
  const phone = startPhoneWithCamera({ permission: 'denied' });
  phone.showCode(barcode);

  drawCamera({ isActive: true });
  await vi.advanceTimersByTimeAsync(1000);

  expect(onError).toHaveBeenCalledOnce();
  expect(phone.readCode).not.toHaveBeenCalled();
  expect(onCodes).not.toHaveBeenCalled();
});

function isCodeVisible(): boolean {
  redraw(); // without this, the page may be a moment behind
  return document.querySelector('img') !== null; // the camera's view has no other pictures
}
