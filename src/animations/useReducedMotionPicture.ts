import { useEffect, useState } from 'react';
import { getFirstFrame, prefersReducedMotion } from '#/platform/prefersReducedMotion';
import type { PictureSource } from './AnimationSource';

/** Returns an animated picture, or its first frame if the user prefers less motion. Undefined until it has loaded. */
export function useReducedMotionPicture(picture: PictureSource): PictureSource | undefined {
  const [firstFrame, setFirstFrame] = useState<PictureSource>();
  const isMotionReduced = prefersReducedMotion();
  useEffect(() => {
    if (!isMotionReduced) return;
    let isShown = true;
    void getFirstFrame(picture.uri).then((uri) => isShown && setFirstFrame({ ...picture, uri }));
    return () => {
      isShown = false;
    };
  }, [picture, isMotionReduced]);
  return isMotionReduced ? firstFrame : picture;
}
