/** Counts the changes since a widget's tab was opened, from 1 on; the first one also sets the lamp's mode. */
export interface ChangeCounter {
  counter?: number;
  setCounter?(counter: number): void;
}

/** What the controls of a group share with their widget beside the counter. */
export interface GroupChanges extends ChangeCounter {
  /** Called with true for every change, and with false once all lamps should have taken it. */
  setIsEditing?(isEditing: boolean): void;
}

/** Milliseconds for each member of a group; a change of the mode takes longer. */
const FIRST_CHANGE_TIME = 700;
const CHANGE_TIME = 350;

/** Counts a change and tells whether it was the first. */
export function countChange({ counter, setCounter }: ChangeCounter): boolean {
  if (counter && setCounter) setCounter(counter + 1);
  return counter === 1;
}

/** Counts a change of a group, which is busy with it for a while. */
export function countGroupChange({ setIsEditing, ...counter }: GroupChanges, members: number): boolean {
  const isFirst = countChange(counter);
  if (setIsEditing) {
    setIsEditing(true);
    setTimeout(() => setIsEditing(false), members * (isFirst ? FIRST_CHANGE_TIME : CHANGE_TIME));
  }
  return isFirst;
}
