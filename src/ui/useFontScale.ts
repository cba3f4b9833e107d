import { useEffect, useState } from 'react';
import { getFontScale } from '#/platform/fontScale';

const OVERSIZE = 1.5;

/** Returns whether the phone's font size is so large that controls need more room. */
export function useFontScale(): { isOverSize: boolean } {
  const [scale, setScale] = useState(1);
  useEffect(() => {
    // If the scale can't be read, the default is kept.
    getFontScale().then(setScale, () => {});
  }, []);
  return { isOverSize: scale >= OVERSIZE };
}
