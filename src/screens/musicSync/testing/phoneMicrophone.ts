/*
 * The microphone of the test's phone. The app uses it if a test replaces the app's module:
 *
 *     vi.mock('#/platform/microphone', () => import('./testing/phoneMicrophone'));
 */

interface PhoneMicrophone {
  /** Whether the phone has a microphone, and whether the user lets the app use it. */
  access: 'allowed' | 'forbidden' | 'allowed when asked' | 'no microphone';
  isRecording: boolean;
  /** Whether the app's attempts to stop the recording fail. */
  isStuck: boolean;
}

const working: PhoneMicrophone = { access: 'allowed', isRecording: false, isStuck: false };

export const phoneMicrophone: PhoneMicrophone = { ...working };

export function repairMicrophone(): void {
  Object.assign(phoneMicrophone, working);
}

export const lacksMicrophone = async () => phoneMicrophone.access === 'no microphone';
export const canUseMicrophone = async () => phoneMicrophone.access === 'allowed';
export async function requestMicrophone() {
  if (phoneMicrophone.access === 'allowed when asked') phoneMicrophone.access = 'allowed';
  return canUseMicrophone();
}
export async function startMicrophone() {
  phoneMicrophone.isRecording = true;
}
export async function stopMicrophone() {
  if (phoneMicrophone.isStuck) throw new Error('busy');
  phoneMicrophone.isRecording = false;
}
export const onSoundBlock = () => {};
export const onMicrophoneEnd = () => {};
