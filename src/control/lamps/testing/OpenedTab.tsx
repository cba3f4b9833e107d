import { type ReactNode, useState } from 'react';
import type { ChangeCounter } from '../changeCounter';

/** A tab with a control for light that the user has just opened. It counts the changes of its control. */
export function OpenedTab({ children: draw }: { children(tab: ChangeCounter): ReactNode }) {
  const [counter, setCounter] = useState(1);
  return draw({ counter, setCounter });
}
