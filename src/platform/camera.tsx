import { type CSSProperties, useEffect, useEffectEvent, useState } from 'react';
import { renderSVG } from 'uqr';
import type { ScannedCode } from '../../phone/calls';
import { getPhoneFacts } from './device';
import { createPermission } from './permission';
import { callPhone, phoneEvents } from './phoneLink';

export type { ScannedCode };

const permission = createPermission('camera', 'askForCamera');

/** Asks the user for permission, even after a refusal: a user who opens the camera wants to use it. */
export const requestCameraPermission = (): Promise<PermissionState> => permission.request(true);

/**
 * Returns whether the app may use the camera (undefined until that is known), and a function that asks the user again.
 * A user who has never been asked is asked at once.
 */
export function useCameraPermission(): [isGranted: boolean | undefined, ask: () => Promise<void>] {
  const [isGranted, setIsGranted] = useState<boolean>();
  const ask = async () => setIsGranted((await requestCameraPermission()) === 'granted');
  useEffect(() => {
    permission
      .request()
      .then((answer) => setIsGranted(answer === 'granted'))
      .catch(() => {}); // rejects if another page is using the phone
  }, []);
  return [isGranted, ask];
}

/** Whether the phone has a back camera; undefined until that is known. */
export function useBackCamera(): boolean | undefined {
  const [hasCamera, setHasCamera] = useState<boolean>();
  useEffect(() => {
    getPhoneFacts().then(
      (facts) => setHasCamera(facts.hasCamera),
      () => {}, // rejects if another page is using the phone
    );
  }, []);
  return hasCamera;
}

/** Milliseconds for which a code stays visible before it is reported. */
const CODE_VISIBLE_MS = 600;

export interface CameraProps {
  isActive: boolean;
  /** Called with all codes in a camera frame. There is at least one. */
  onCodes(codes: ScannedCode[]): void;
  onError(error: unknown): void;
}

/** The view of the back camera, which fills its parent. It reads codes while it is active. */
export function Camera({ isActive, onCodes, onError }: CameraProps) {
  const [code, setCode] = useState<ScannedCode | null>(null);
  const report = useEffectEvent((read: ScannedCode) => onCodes([read]));
  const fail = useEffectEvent((error: unknown) => onError(error));

  useEffect(() => {
    if (!isActive) return;
    let reportTimer: ReturnType<typeof setTimeout> | undefined;
    let hasEnded = false;
    async function scan() {
      try {
        if ((await permission.get()) !== 'granted')
          throw new Error('The app has no permission to use the camera');
        if (hasEnded || reportTimer) return;
        const read = await callPhone('cameraRead');
        if (!read || hasEnded) return;
        setCode(read);
        reportTimer = setTimeout(() => {
          reportTimer = undefined;
          setCode(null);
          report(read);
        }, CODE_VISIBLE_MS);
      } catch (error) {
        fail(error);
      }
    }
    void scan();
    const stop = phoneEvents.codeShown.listen(scan);
    return () => {
      hasEnded = true;
      clearTimeout(reportTimer);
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

/** The simulated camera picture when it shows no code: a table top in dim light. */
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
