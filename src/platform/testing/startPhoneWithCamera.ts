import { vi } from 'vitest';
import type { ScannedCode } from '../../../phone/calls';
import { callPhone, phoneEvents } from '../phoneLink';

/**
 * Simulates a phone whose user has allowed or refused the use of the camera. For this, the test has to contain
 * `vi.mock('./phoneLink', { spy: true })`.
 */
export function startPhoneWithCamera({ permission }: { permission: 'granted' | 'denied' }) {
  let shownCode: ScannedCode | null = null;
  const readCode = vi.fn(() => {
    const code = shownCode;
    shownCode = null;
    return code;
  });

  vi.mocked(callPhone).mockImplementation((async (name, ...args) => {
    if (name === 'cameraRead') return readCode();
    if (name === 'storageGet' && args.join() === 'permissions,camera')
      return new TextEncoder().encode(permission);
    throw new Error(`This phone can't answer ${name}(${args})`);
  }) as typeof callPhone);

  return {
    /** Shows a code to the camera, which can read it once. */
    showCode(code: ScannedCode) {
      shownCode = code;
      phoneEvents.codeShown.emit();
    },
    /** Called whenever the app looks for a code in the camera's picture. */
    readCode,
  };
}
