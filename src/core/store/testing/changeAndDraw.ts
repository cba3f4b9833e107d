import { act } from 'react';

/** Changes a store whose components draw once a frame, and waits until they have. */
export const changeAndDraw = (change: () => void): Promise<void> =>
  act(async () => {
    change();
    await new Promise(requestAnimationFrame);
  });
