import { type CSSProperties, useEffect, useEffectEvent, useState } from 'react';
import { renderSVG } from 'uqr';
import type { ScannedCode } from '../../phone/calls';
import { getPhoneFacts } from './device';
import { createPermission } from './permission';
import { callPhone, phoneEvents } from './phoneLink';

export type { ScannedCode };

const permission = createPermission('camera', 'askForCamera');

/** Asks the user, also after a refusal: who comes to a camera wants to use it. */
export const requestCameraPermission = (): Promise<PermissionState> => permission.request(true);

/**
 * Whether the app may use the camera, undefined until that is known, and how to ask once more. Who has
 * not been asked yet is asked at once.
 */
export function useCameraPermission(): [isGranted: boolean | undefined, ask: () => Promise<void>] {
  const [isGranted, setIsGranted] = useState<boolean>();
  const ask = async () => setIsGranted((await requestCameraPermission()) === 'granted');
  useEffect(() => {
    permission
      .request()
      .then((answer) => setIsGranted(answer === 'granted'))
      .catch(() => {}); // another page has the phone
  }, []);
  return [isGranted, ask];
}

/** Whether the phone has a camera at its back; undefined until it has said so. */
export function useBackCamera(): boolean | undefined {
  const [hasCamera, setHasCamera] = useState<boolean>();
  useEffect(() => {
    getPhoneFacts().then(
      (facts) => setHasCamera(facts.hasCamera),
      () => {}, // another page has the phone
    );
  }, []);
  return hasCamera;
}

/** The user sees what is read before it is taken away. */
const TIME_TO_READ = 600;

export interface CameraProps {
  /** A camera at rest keeps its last picture and reads nothing. */
  isActive: boolean;
  /** What one picture shows: one code or more. */
  onCodes(codes: ScannedCode[]): void;
  onError(error: unknown): void;
}

/** The picture of the back camera, as large as the box around it. It reads codes while it is active. */
export function Camera({ isActive, onCodes, onError }: CameraProps) {
  const [code, setCode] = useState<ScannedCode | null>(null);
  const report = useEffectEvent((read: ScannedCode) => onCodes([read]));
  const fail = useEffectEvent((error: unknown) => onError(error));

  useEffect(() => {
    if (!isActive) return;
    let reading: ReturnType<typeof setTimeout> | undefined;
    let hasEnded = false;
    async function look() {
      try {
        if ((await permission.get()) !== 'granted') throw new Error('The app may not use the camera');
        if (hasEnded || reading) return;
        const read = await callPhone('cameraRead');
        if (!read || hasEnded) return;
        setCode(read);
        reading = setTimeout(() => {
          reading = undefined;
          setCode(null);
          report(read);
        }, TIME_TO_READ);
      } catch (error) {
        fail(error);
      }
    }
    void look();
    const stop = phoneEvents.codeShown.listen(look);
    return () => {
      hasEnded = true;
      clearTimeout(reading);
      setCode(null);
      stop();
    };
  }, [isActive]);

  return (
    <div style={PICTURE}>
      <div style={FRAME}>
        {code && <img alt="" src={`data:image/svg+xml,${encodeURIComponent(renderSVG(code.value))}`} />}
      </div>
    </div>
  );
}

/** A table top in half light, as a camera sees it that nobody holds anything before. */
const PICTURE: CSSProperties = {
  display: 'grid',
  placeItems: 'center',
  width: '100%',
  height: '100%',
  background: 'radial-gradient(circle at 35% 25%, #8a8075, #4c4540 60%, #2b2725)',
};
const FRAME: CSSProperties = {
  display: 'grid',
  height: '60%',
  aspectRatio: '1',
  boxSizing: 'border-box',
  border: '2px solid rgb(255 255 255 / 70%)',
  borderRadius: 12,
  overflow: 'hidden',
};
