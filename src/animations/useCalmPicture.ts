import { useEffect, useState } from 'react';
import { getFirstPicture, wantsLessMotion } from '#/platform/lessMotion';
import type { PictureSource } from './AnimationSource';

/** A moving picture, or one that stands still for users who want that. */
export function useCalmPicture(picture: PictureSource): PictureSource | undefined {
  const [still, setStill] = useState<PictureSource>();
  const isCalm = wantsLessMotion();
  useEffect(() => {
    if (!isCalm) return;
    let isShown = true;
    void getFirstPicture(picture.uri).then((uri) => isShown && setStill({ ...picture, uri }));
    return () => {
      isShown = false;
    };
  }, [picture, isCalm]);
  return isCalm ? still : picture;
}
