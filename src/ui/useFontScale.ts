import { useEffect, useState } from 'react';
import { getFontScale } from '#/platform/fontScale';

const OVERSIZE = 1.5;

/** Whether the phone's texts are set so large that controls need more room. */
export function useFontScale(): { isOverSize: boolean } {
  const [scale, setScale] = useState(1);
  useEffect(() => {
    // An unknown scale counts as the ordinary one.
    getFontScale().then(setScale, () => {});
  }, []);
  return { isOverSize: scale >= OVERSIZE };
}
