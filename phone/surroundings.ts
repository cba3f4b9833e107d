import type { PhoneCalls, PhoneEvents, ScannedCode } from './calls.ts';

type Calls = Pick<PhoneCalls, 'cameraRead' | 'isInstalled'>;

export interface Surroundings {
  calls: Calls;
  /** What a hand can do to the phone, by the word of the command line. */
  controls: Record<'scan' | 'install' | 'remove', (input: unknown) => unknown>;
}

/** What the world holds out to a phone: a code before its camera, and the other apps on it. */
export function createSurroundings(apps: readonly string[], page: () => PhoneEvents | null): Surroundings {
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
  if (typeof input !== 'string' || input === '') throw new Error('That takes a text');
  return input;
}
