import { type ReactNode, useState } from 'react';
import type { GroupChanges } from '../changeCounter';

interface OpenedTabProps {
  /** The control on the tab. It reports its changes to the tab. */
  children(changes: GroupChanges): ReactNode;
}

/**
 * A widget's tab that the user has just opened. It counts the changes, because the first one also sets the lamps' mode.
 * While the lamps of a group are changing, it is marked as busy.
 */
export function OpenedTab({ children: draw }: OpenedTabProps) {
  const [counter, setCounter] = useState(1);
  const [isEditing, setIsEditing] = useState(false);
  return <div aria-busy={isEditing}>{draw({ counter, setCounter, setIsEditing })}</div>;
}
