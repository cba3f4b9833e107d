import type { PhoneCalls, PhoneEvents, ScannedCode } from './calls.ts';

type Calls = Pick<PhoneCalls, 'cameraRead' | 'isInstalled'>;

export interface CameraAndApps {
  calls: Calls;
  /** Handlers for the phone's commands, such as `npm run phone -- scan …`. */
  controls: Record<'scan' | 'install' | 'remove', (input: unknown) => unknown>;
}

/** Simulates the QR code in front of the phone's camera, and the other apps that are installed. */
export function createCameraAndApps(apps: readonly string[], page: () => PhoneEvents | null): CameraAndApps {
  const installed = new Set(apps);
  let code: ScannedCode | null = null;

  return {
    calls: {
      async cameraRead() {
        const read = code;
        code = null;
        return read;
      },
      isInstalled: async (name) => installed.has(name),
    },
    controls: {
      scan(input) {
        const { value, type = 'qr' } = (input ?? {}) as Partial<ScannedCode>;
        code = { value: readText(value), type: readText(type) };
        page()?.codeShown();
        return code;
      },
      install: (input) => [...installed.add(readText(input))],
      remove(input) {
        installed.delete(readText(input));
        return [...installed];
      },
    },
  };
}

function readText(input: unknown): string {
  if (typeof input !== 'string' || input === '') throw new Error('This command needs a value');
  return input;
}
