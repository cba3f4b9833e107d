/** Counts the changes since a widget's tab was opened. The first change also sets the lamp's mode. */
export interface ChangeCounter {
  /** The number of the next change, starting with 1. */
  counter?: number;
  setCounter?(counter: number): void;
}

/** The state that the controls of a group share with their widget. */
export interface GroupChanges extends ChangeCounter {
  /** Called with true for every change, and with false once all lamps should have applied it. */
  setIsEditing?(isEditing: boolean): void;
}

/** How long a change takes per lamp, in milliseconds. The first change also sets the mode, which takes longer. */
const FIRST_CHANGE_TIME = 700;
const CHANGE_TIME = 350;

/** Counts a change, and returns whether it is the first one since the tab was opened. */
export function countChange({ counter, setCounter }: ChangeCounter): boolean {
  if (counter && setCounter) setCounter(counter + 1);
  return counter === 1;
}

/** Counts a change of a group, and reports the group as changing until all its lamps should have applied it. */
export function countGroupChange({ setIsEditing, ...counter }: GroupChanges, members: number): boolean {
  const isFirst = countChange(counter);
  if (setIsEditing) {
    setIsEditing(true);
    setTimeout(() => setIsEditing(false), members * (isFirst ? FIRST_CHANGE_TIME : CHANGE_TIME));
  }
  return isFirst;
}
