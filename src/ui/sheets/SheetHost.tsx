import { findSheet, hideSheet, useOpenSheet } from './sheets';

/** Renders the sheet that `showSheet` has opened. */
export function SheetHost() {
  const { id, payload, isVisible } = useOpenSheet();
  const Sheet = findSheet(id);
  return Sheet ? <Sheet key={id} isVisible={isVisible} onClose={hideSheet} payload={payload} /> : null;
}
